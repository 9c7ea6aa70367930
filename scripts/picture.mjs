// node scripts/picture.mjs: takes the picture at the head of README.md, the shelf and an open book on a phone.
import { writeFileSync } from 'node:fs';
import { findChromium } from './browsers.mjs';
import { build } from './build.mjs';
import { load } from './load.mjs';
import { root, setUp } from './setup.mjs';

setUp();
process.chdir(root);
process.env.CHROMIUM = findChromium();
await build();
const { App } = await load('e2e/app.ts');

const app = await App.start('backend/books');
const phone = { viewport: { width: 375, height: 720 }, deviceScaleFactor: 2 };
const page = await app.openSignedIn('/', phone);
const shots = [];
for (const path of ['/', '/learn/moon-in-the-bucket']) {
  await page.goto(app.address + path);
  await page.waitForLoadState('networkidle');
  if (path !== '/') await page.getByRole('button', { name: 'Got it' }).click();
  await page.waitForTimeout(1_000);
  shots.push(`data:image/png;base64,${(await page.screenshot()).toString('base64')}`);
}
const frame = await page.context().newPage();
await frame.setViewportSize({ width: 798, height: 752 });
await frame.setContent(`
  <style>body { display: flex; gap: 16px; margin: 0; padding: 16px; background: #e9e4da } img { width: 375px; border-radius: 24px }</style>
  ${shots.map((shot) => `<img src="${shot}">`).join('')}`);
writeFileSync('readme.jpg', await frame.screenshot({ type: 'jpeg', quality: 80 }));
await app.stop();
