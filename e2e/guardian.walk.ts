import { afterAll, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start()));
afterAll(() => app.stop());

test('a guardian changes both languages, and the shelf speaks them at once', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByTestId('fennostrada-language-entry').click();
  await page.getByTestId('interface-language-entry').click();
  await page.getByTestId('interface-language-es').click();
  await page.getByTestId('teaching-language-entry').click();
  await page.getByTestId('teaching-language-zh-Hans').click();
  await page.getByTestId('teaching-language-entry').waitFor();
  await page.getByTestId('fennostrada-language-back').click();
  await page.getByRole('button', { name: 'Biblioteca' }).click();
  await page.getByRole('heading', { name: 'Libros de nivel inicial · Starters' }).waitFor();
  expect(await page.getByTestId('book-description-the-red-kite').innerText()).toMatch(/\p{Script=Han}/u);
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

test('whoever signs in after a guardian has signed out begins with the books', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByRole('button', { name: 'Sign out' }).click();
  await app.signIn(page);
  await page.getByTestId('book-title-the-red-kite').waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
});
