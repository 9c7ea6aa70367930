import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start()));
afterEach(() => app.disturb());
afterAll(() => app.stop());

/** As a finger does it: at the place where the word stands, whatever lies over it by now. */
async function tapWords(page: Page, ...words: readonly string[]): Promise<void> {
  const places = await Promise.all(
    words.map((word) =>
      page
        .getByRole('button', { name: `${word}, tap to look up`, exact: true })
        .first()
        .boundingBox(),
    ),
  );
  for (const box of places) {
    if (!box) throw new Error('A word is not on the screen');
    await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  }
}

test('a child taps one word of the story after another, sees the last one explained, and keeps it', async () => {
  const page = await app.openSignedIn('/learn/the-red-kite');
  await page.getByTestId('reader-page-1').waitFor();
  const opensAtOnce = await page
    .getByRole('button', { name: 'hill, tap to look up' })
    .first()
    .evaluate((word: HTMLElement) => {
      word.click();
      return new Promise((drawn) => requestAnimationFrame(() => drawn(document.querySelector('dialog[open]')?.textContent)));
    });
  expect(opensAtOnce).toContain('hill');
  await page.getByRole('button', { name: 'Close' }).click();

  await tapWords(page, 'Mia', 'up', 'the', 'runs');
  const panel = page.getByTestId('dictionary-lookup-panel');
  await panel.getByText('to go fast on your feet').waitFor();
  expect(await page.getByTestId('dictionary-headword').textContent()).toBe('runs → run');
  await page.getByTestId('dictionary-wordbook-add').click();
  await page.getByTestId('dictionary-wordbook-added').click();
  await page.getByRole('button', { name: 'Undo' }).click();
  await page.getByTestId('dictionary-wordbook-added').waitFor();
  // Beside the panel, where no word stands.
  await page.mouse.click(180, 10);
  await panel.waitFor({ state: 'hidden' });
});

test('a word that cannot be looked up now is explained at the next try', async () => {
  const page = await app.openSignedIn('/learn/the-red-kite');
  await app.disturb({ path: '/api/v2/dictionary/lookup', times: 1, status: 503 });
  await page.getByRole('button', { name: 'hill, tap to look up' }).first().click();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByTestId('reader-dictionary-part-of-speech-noun').waitFor();
});
