// npm run tour: shows the whole app as pictures on a few sheets, with what a screen reader finds on each page, what axe-core
// objects to, and what the page asks the service while nobody touches it. `npm run tour -- HEAD` walks through that earlier
// commit as well, and shows only what differs. `-- --only parent` walks through one group of `scripts/tour/states.ts`.
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { load } from './load.mjs';
import { root, run, setUp } from './setup.mjs';

setUp();
process.chdir(root);

const { values, positionals } = parseArgs({ options: { only: { type: 'string', default: '' } }, allowPositionals: true });
const [commit] = positionals;
const { findChromium } = await import('./browsers.mjs');
process.env.CHROMIUM = findChromium();
const { walkThrough } = await load('scripts/tour/walk-through.ts');
const { showAll, showDifferences } = await load('scripts/tour/sheets.ts');

const out = join(root, 'dist/tour');
rmSync(out, { recursive: true, force: true });
const temporary = mkdtempSync(join(tmpdir(), 'fennostrada-tour-'));
// Also when somebody stops the tour.
process.once('SIGINT', () => process.exit(130));
process.on('exit', () => {
  rmSync(temporary, { recursive: true, force: true });
  execFileSync('git', ['worktree', 'prune']);
});

/** Builds what lies in this folder as its own commands do, and gives one family a past. */
function prepare(folder, name) {
  const data = join(temporary, `${name}-data`);
  const build = "(await import('./scripts/setup.mjs')).setUp(); await (await import('./scripts/build.mjs')).build()";
  const options = { cwd: folder, env: { ...process.env, DATA: data } };
  const ready =
    run(process.execPath, ['--input-type=module', '-e', build], options) &&
    run(process.execPath, ['scripts/past.mjs', '13800138000', '--days', '40'], {
      ...options,
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  if (!ready) throw new Error(`The app in ${folder} could not be built.`);
  const pictures = join(out, name);
  mkdirSync(pictures, { recursive: true });
  return { folder, data, pictures, only: values.only };
}

const versions = [prepare(root, 'now')];
if (commit) {
  const earlier = join(temporary, 'checkout');
  execFileSync('git', ['worktree', 'add', '--quiet', '--detach', earlier, commit]);
  versions.unshift(prepare(earlier, 'before'));
}
console.log('Walking through the app. All of it takes some four minutes …');
// At the same time, so that both show the same hour.
await Promise.all(versions.map(walkThrough));
await (commit ? showDifferences : showAll)(out);
