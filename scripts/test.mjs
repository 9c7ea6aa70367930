// npm test: types, lint, unit tests and walks through the app in a real browser. Words after `--` choose test files.
import { root, run, setUp, stop } from './setup.mjs';

setUp();
process.chdir(root);

const chosen = process.argv.slice(2);
const tool =
  (name, ...args) =>
  () =>
    run(process.execPath, [`node_modules/${name}`, ...args]);

async function walks() {
  const { findChromium } = await import('./chromium.mjs');
  const { build } = await import('./build.mjs');
  process.env.CHROMIUM = findChromium();
  await build();
  return tool('vitest/vitest.mjs', 'run', '--config', 'e2e/vitest.config.ts', '--passWithNoTests', ...chosen)();
}

const checks = {
  types: tool('typescript/bin/tsc', '--project', '.'),
  lint: tool('oxlint/bin/oxlint'),
  format: tool('oxfmt/bin/oxfmt', '--check'),
  'unit tests': tool('vitest/vitest.mjs', 'run', ...(chosen.length ? ['--passWithNoTests', ...chosen] : [])),
  'browser walks': walks,
};

for (const [name, check] of Object.entries(checks)) {
  console.log(`\n— ${name}`);
  if (!(await check())) stop(`The ${name} found something to mend (see above).`);
}
