import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start('backend/books')));
afterAll(() => app.stop());

const sentences = (page: Page) => page.locator('[data-sentence]');
const pathOf = (page: Page) => new URL(page.url()).pathname;

test('a child opens a book from the shelf, hears a sentence, and finds the shelf as it was', async () => {
  const page = await app.openSignedIn();
  await page.getByText('The Moon in the Bucket').click();
  await sentences(page).first().waitFor();
  await sentences(page).nth(1).click();
  await expect.poll(() => sentences(page).nth(1).getAttribute('data-sounding'), { timeout: 15_000 }).toBe('true');
  await sentences(page).nth(0).click();
  await expect.poll(() => sentences(page).nth(0).getAttribute('data-sounding'), { timeout: 15_000 }).toBe('true');
  expect(await sentences(page).nth(1).getAttribute('data-sounding')).toBeNull();
  await page.goBack();
  await page.getByTestId('tab-bookshelf').waitFor();
  expect(pathOf(page)).toBe('/');
  await page.getByTestId('recent-book-moon-in-the-bucket').waitFor();
});

test('the address keeps the page: a reload and a shared link open the book there', async () => {
  const page = await app.openSignedIn('/learn/moon-in-the-bucket?page=4');
  const fourth = page.getByTestId('reader-page-4');
  await fourth.waitFor();
  await expect.poll(async () => (await fourth.boundingBox())?.y).toBeLessThan(300);
  await page.getByTestId('reader-page-6').scrollIntoViewIfNeeded();
  await page.getByTestId('reader-page-position-6').scrollIntoViewIfNeeded();
  await page.waitForURL(/page=6/);
  const top = async (testId: string) => (await page.getByTestId(testId).boundingBox())?.y ?? Number.NaN;
  const offset = async () => Math.round((await top('reader-page-6')) - (await top('fennostrada-reader-scroll-viewport')));
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.reload();
  await expect.poll(offset).toBeCloseTo(0);
  await page.setViewportSize({ width: 375, height: 812 });
  await expect.poll(offset).toBeCloseTo(0);
});

test('reading along waits for the child, and is not lost by a touch of the back button', async () => {
  const page = await app.openSignedIn('/');
  await page.getByText('Who Ate My Noodles?').click();
  await page.getByTestId('reader-follow-along-primary').click();
  const status = page.getByTestId('reader-follow-along-status');
  await expect.poll(() => status.textContent(), { timeout: 20_000 }).toContain('Your turn');
  await expect.poll(() => status.textContent(), { timeout: 20_000 }).toContain('Sentence 2');
  await page.goBack();
  await page.getByRole('button', { name: 'Continue reading' }).click();
  await expect.poll(() => status.textContent(), { timeout: 20_000 }).toContain('Sentence 3');
  await page.goBack();
  await page.getByRole('button', { name: 'Exit' }).click();
  await page.getByTestId('tab-bookshelf').waitFor();
});
