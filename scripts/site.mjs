// npm run build: writes the app and configurations for its web server into dist/site/.
import { cpSync } from 'node:fs';
import { root, setUp, stop } from './setup.mjs';

setUp();
const { build, runnerImport } = await import('vite');
await runnerImport(`${root}scripts/build/check-settings.ts`, { configFile: false, envPrefix: 'FENNOSTRADA_' }).catch(
  ({ message }) => stop(message),
);
await build({ root, logLevel: 'warn' });
cpSync(`${root}scripts/site`, `${root}dist/site`, { recursive: true });
console.log('The app is in dist/site/. README.md tells under "Host it" where it goes from there.');
