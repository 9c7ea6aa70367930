// npm run build: writes the app and configurations for its web server into dist/site/.
import { cpSync } from 'node:fs';
import { root, setUp } from './setup.mjs';

setUp();
const { build } = await import('vite');
await build({ root, logLevel: 'warn' });
cpSync(`${root}scripts/site`, `${root}dist/site`, { recursive: true });
console.log('The app is in dist/site/. README.md tells under "Host it" where it goes from there.');
