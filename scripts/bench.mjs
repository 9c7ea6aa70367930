// npm run bench: how fast the app is on this machine. `-- --delay 100` adds milliseconds to every answer, `-- --runs 9` makes more certain.
import { parseArgs } from 'node:util';
import { load } from './load.mjs';
import { root, setUp } from './setup.mjs';

setUp();
process.chdir(root);

const { values } = parseArgs({ options: { runs: { type: 'string', default: '3' }, delay: { type: 'string', default: '0' } } });
const { findChromium } = await import('./browsers.mjs');
const { build } = await import('./build.mjs');
process.env.CHROMIUM = findChromium();
await build();

const { bench } = await load('scripts/bench/bench.ts');
await bench(Number(values.runs), Number(values.delay));
