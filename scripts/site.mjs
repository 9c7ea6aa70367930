// npm run build: writes the app and configurations for its web server into dist/site/, or into the folder that it is given.
import { cpSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { root, setUp, stop } from './setup.mjs';

setUp();
// Whatever reads a setting first would choose the development build of React for all that follows.
process.env.NODE_ENV = 'production';
const site = resolve(process.argv[2] ?? `${root}dist/site`);
const { build, runnerImport } = await import('vite');
await runnerImport(`${root}scripts/build/check-settings.ts`, { configFile: false, envPrefix: 'FENNOSTRADA_' }).catch(
  ({ message }) => stop(message),
);
await build({ root, logLevel: 'warn', build: { outDir: join(site, 'app') } });
cpSync(`${root}scripts/site`, site, { recursive: true });
console.log(`The app is in ${site}. README.md tells under "Host it" where it goes from there.`);
