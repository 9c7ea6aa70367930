// Rooms: src/dictionary/
import { expect, test } from 'vitest';
import { app, startApp } from './started-app';

startApp('backend/books');

test('a child who taps every word of a book finds every one explained', async () => {
  const page = await app.openSignedIn('/learn/the-slowest-bus');
  await page.getByTestId('reader-page-10').waitFor({ state: 'attached' });
  const explained = await page.evaluate(async () => {
    const words = [...document.querySelectorAll<HTMLElement>('[data-testid^="reader-page-"] [data-word]')];
    const found: (readonly [word: string, meaning: string | null])[] = [];
    const meaning = () => document.querySelector('[data-testid="dictionary-lookup-panel"] ol > li')?.textContent ?? null;
    for (const word of words) {
      word.click();
      let frames = 0;
      do await new Promise(requestAnimationFrame);
      while (meaning() === null && (frames += 1) < 600);
      found.push([word.textContent, meaning()]);
    }
    return found;
  });
  expect(explained.length).toBeGreaterThan(100);
  expect(explained.filter(([, meaning]) => meaning === null)).toEqual([]);
});
