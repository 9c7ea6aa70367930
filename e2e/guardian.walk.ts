// Rooms: src/account/, src/l10n/
import { expect, test } from 'vitest';
import { app, startApp } from './started-app';

startApp();

test('a guardian changes both languages, the shelf speaks them at once, and the words of a story stay English', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByTestId('fennostrada-language-entry').click();
  await page.getByTestId('interface-language-entry').click();
  await page.getByTestId('interface-language-es').click();
  await page.getByTestId('interface-language-entry').getByText('Idioma de la app').waitFor();
  // The explanations stay as they were, also after a new start.
  await page.reload();
  await page.getByTestId('teaching-language-entry').getByText('English').waitFor();
  await page.getByTestId('teaching-language-entry').click();
  await page.getByTestId('teaching-language-zh-Hans').click();
  await page.getByTestId('teaching-language-entry').waitFor();
  await page.getByTestId('fennostrada-language-back').click();
  await page.getByRole('button', { name: 'Biblioteca' }).click();
  await page.getByRole('heading', { name: 'Libros de nivel inicial · Starters' }).waitFor();
  const description = page.getByTestId('book-description-the-red-kite');
  expect(await description.innerText()).toMatch(/\p{Script=Han}/u);
  expect(await description.evaluate((element) => getComputedStyle(element).fontFamily)).toContain('PingFang SC');
  await description.click();
  // Else the Spanish voice of a screen reader would speak them.
  const word = page.locator('[data-word]').first();
  expect(await word.evaluate((element) => element.closest<HTMLElement>('[lang]')?.lang)).toBe('en');
});

test('a guardian takes a new name and picture, and both are there on the way back', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByRole('button', { name: /^Reader/ }).click();
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Tap to change your photo' }).click();
  await page.getByRole('button', { name: 'Choose from Library' }).click();
  await (await choosing).setFiles('backend/books/who-ate-my-noodles/pictures/cover.webp');
  await page.getByRole('button', { name: 'Upload Photo' }).click();
  await page.getByRole('status').getByText('Profile photo updated').waitFor();
  await page.getByTestId('profile-editor-username').click();
  await page.getByRole('textbox').fill(' Grandma Bear ');
  await page.getByRole('textbox').press('Enter');
  await page.getByTestId('profile-editor-username').getByText('Grandma Bear').waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'Grandma Bear' }).waitFor();
  const height = () =>
    page
      .locator('main img')
      .first()
      .evaluate((picture: HTMLImageElement) => picture.naturalHeight);
  await expect.poll(height).toBe(512);
});

test('a language that cannot be had without a connection says so, and can be chosen when it is back', async () => {
  const page = await app.openSignedIn('/language');
  await page.getByTestId('interface-language-entry').click();
  await page.context().setOffline(true);
  await page.getByTestId('interface-language-ja').click();
  await page.getByRole('alert').getByText('Check your connection').waitFor();
  expect(await page.getByTestId('interface-language-ja').getAttribute('aria-pressed')).toBe('false');
  await page.context().setOffline(false);
  await page.getByTestId('interface-language-ja').click();
  await page.getByRole('heading', { name: '言語とサービス地域' }).waitFor();
});

test('a user who signs in after another has signed out begins with the books', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByRole('button', { name: 'Sign out' }).click();
  await app.signIn(page);
  await page.getByTestId('book-title-the-red-kite').waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});
