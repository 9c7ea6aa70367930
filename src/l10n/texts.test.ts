import { expect, test, vi } from 'vitest';
import { currentText, loadTexts, showTexts, watchTexts } from './texts';

vi.mock('./catalogues/es/start', () => {
  throw new Error('offline');
});

test('the app starts in Chinese when its language cannot be loaded, and later keeps the one it shows', async () => {
  expect(() => currentText()).toThrow();
  await showTexts('es');
  expect(currentText().locale).toBe('zh');
  await showTexts('en');
  await expect(showTexts('es')).rejects.toThrow();
  expect(currentText().locale).toBe('en');
});

test('of two changes in a row the last one wins, and screens hear of one', async () => {
  const heard = vi.fn();
  watchTexts(heard);
  await Promise.all([showTexts('it'), showTexts('ja')]);
  expect([currentText().locale, heard.mock.calls.length]).toEqual(['ja', 1]);
});

test('a caller that waits for the first texts gets some, even when another language follows at once', async () => {
  vi.resetModules();
  const starting = await import('./texts');
  const first = starting.showTexts('en');
  const second = starting.showTexts('ja');
  await first;
  expect(() => starting.currentText()).not.toThrow();
  await second;
  expect(starting.currentText().locale).toBe('ja');
});

test('a page that opens while the language changes has its texts in the new one', async () => {
  await showTexts('en');
  await Promise.all([showTexts('it'), loadTexts('dictionary')]);
  expect(currentText<'dictionary'>().dictionary.title).toBe('Dizionario');
});
