import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start()));
afterAll(() => app.stop());

/** The desk, where one answers as support whoever wrote last. */
async function openDesk(): Promise<Page> {
  return app.open('/api/support/desk', { viewport: { width: 900, height: 700 } });
}

async function say(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox').fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
}

/** What stands in the conversation, from top to bottom. */
async function saidIn(page: Page): Promise<readonly string[]> {
  return page.getByRole('log').locator('article p').allInnerTexts();
}

test('a parent writes to support, and reads the answer while they watch', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByTestId('profile-support-entry').click();
  await page.getByText('No messages yet').waitFor();
  await say(page, 'Where is my book?');
  const desk = await openDesk();
  await desk.getByRole('listitem').getByText('Where is my book?').waitFor();
  await say(desk, 'On the shelf!');
  await page.getByText('On the shelf!').waitFor();
  await say(page, 'Thank you');
  await desk.getByRole('listitem').getByText('Thank you').waitFor();
  expect(await saidIn(page)).toEqual(['Where is my book?', 'On the shelf!', 'Thank you']);
});
