// npm start: the app and its development service, at one address. npm run dev: the same with instant reload.
import { root, setUp, stop } from './setup.mjs';

const { PORT = '8096' } = process.env;
if (!/^\d+$/.test(PORT) || Number(PORT) > 65535) stop(`PORT is "${PORT}", which is no port. Choose one, such as PORT=8100.`);

setUp();
process.chdir(root);

if (process.argv.includes('--dev')) {
  const { develop } = await import('./develop.mjs');
  await develop();
} else {
  const { build } = await import('./build.mjs');
  await build();
  await import(new URL('../dist/backend/main.js', import.meta.url).href);
}
