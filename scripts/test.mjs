// npm test: types, lint, unused code, unit tests and walks through the app in a real browser. Words after `--` choose test files.
import { readdirSync } from 'node:fs';
import { root, run, setUp, stop } from './setup.mjs';

setUp();
process.chdir(root);

const chosen = process.argv.slice(2);
const tool =
  (name, ...args) =>
  () =>
    run(process.execPath, [`node_modules/${name}`, ...args]);

/** Whether a test of this kind has one of the chosen words in its path. */
const isAskedFor = (ending, ...folders) =>
  chosen.length === 0 ||
  folders.some((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).some(
      (file) => ending.test(file) && chosen.some((word) => `${folder}/${file}`.replaceAll('\\', '/').includes(word)),
    ),
  );
const isUnitTest = /\.test\.tsx?$/;
const isWalk = /\.walk\.ts$/;
if (!isAskedFor(isUnitTest, 'src', 'backend', 'scripts') && !isAskedFor(isWalk, 'e2e')) {
  stop(`No test has "${chosen.join('" or "')}" in its file name.`);
}

async function walks() {
  const { findChromium, findWebKit } = await import('./browsers.mjs');
  const { build } = await import('./build.mjs');
  process.env.CHROMIUM = findChromium();
  process.env.WEBKIT_DRIVER = findWebKit() ?? '';
  await build();
  return tool('vitest/vitest.mjs', 'run', '--config', 'e2e/vitest.config.ts', ...chosen)();
}

const checks = {
  types: () => ['.', 'scripts'].every((project) => tool('typescript/bin/tsc', '--project', project)()),
  lint: tool('oxlint/bin/oxlint'),
  'search for unused code': tool('knip/bin/knip.js', '--no-progress'),
  format: tool('oxfmt/bin/oxfmt', '--check'),
  // The order of the rooms is a rule for every change, whatever part of the tests is asked for.
  'unit tests': tool('vitest/vitest.mjs', 'run', ...(chosen.length > 0 ? ['scripts/rooms', ...chosen] : [])),
  ...(isAskedFor(isWalk, 'e2e') && { 'browser walks': walks }),
};
const remedies = { format: 'Run "npm run format".' };

for (const [name, check] of Object.entries(checks)) {
  console.log(`\n— ${name}`);
  if (!(await check())) stop(`The ${name} found something to mend (see above). ${remedies[name] ?? ''}`);
}
