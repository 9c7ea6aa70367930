// npm start: the app and its development service, at one address. npm run dev: the same with instant reload.
import { root, setUp } from './setup.mjs';

setUp();
process.chdir(root);

if (process.argv.includes('--dev')) {
  const { develop } = await import('./develop.mjs');
  await develop();
} else {
  const { build } = await import('./build.mjs');
  await build();
  await import('../dist/backend/main.js');
}
