// Rooms: src/foundation/, src/auth/
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { app, startApp } from './started-app';

startApp();

const book = (page: Page) => page.getByTestId('book-title-the-red-kite');
const profile = (page: Page) => page.getByText('138****');

/** Who a request was sent as; null without a token. */
function senderOf(headers: Readonly<Record<string, string>>): string | null {
  const [, payload] = headers['authorization']?.split('.') ?? [];
  return payload ? (JSON.parse(Buffer.from(payload, 'base64url').toString()) as { sub: string }).sub : null;
}

/** From the words of a book. */
async function addWordAndGoToMe(page: Page): Promise<void> {
  await page
    .getByRole('button', { name: /^Add to wordbook/ })
    .first()
    .click();
  await page.goBack();
  await page.getByTestId('tab-me').click();
}

/** The names under which the device keeps something. */
function records(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const opening = indexedDB.open('fennostrada');
      opening.onsuccess = () => resolve(opening.result);
    });
    const keys = [...database.objectStoreNames].map(
      (store) =>
        new Promise<string[]>((resolve) => {
          const reading = database.transaction(store).objectStore(store).getAllKeys();
          reading.onsuccess = () => resolve(reading.result.map((key) => `${store}/${key as string}`));
        }),
    );
    return (await Promise.all(keys)).flat().toSorted();
  });
}

test('a child notices nothing when tokens expire every second', async () => {
  await app.letTokensLive(1);
  const page = await app.openSignedIn('/');
  const answers = new Map<string, number>();
  const renewing = new Set<unknown>();
  let renewingAtOnce = 0;
  page.on('request', (request) => {
    if (request.url().endsWith('/token/refresh')) renewingAtOnce = Math.max(renewingAtOnce, renewing.add(request).size);
  });
  page.on('response', (response) => {
    if (response.url().endsWith('/token/refresh')) renewing.delete(response.request());
    else if (response.url().includes('/api/')) answers.set(response.request().method() + response.url(), response.status());
  });
  for (let round = 0; round < 10; round++) {
    await book(page).click();
    await page.getByTestId('sentence-audio-button-page_001_sentence_001').click();
    await page.goBack();
    await page.getByTestId('tab-me').click();
    await profile(page).waitFor();
    await page.getByTestId('tab-bookshelf').click();
  }
  await book(page).waitFor();
  // What was refused was sent again, until it had its answer.
  await expect.poll(() => [...answers].filter(([, status]) => status >= 400)).toEqual([]);
  expect(renewingAtOnce).toBe(1);
  await app.letTokensLive(900);
});

test('tokens that expire all at once, and new ones that get lost on the way, cost a second try but not the session', async () => {
  const page = await app.openSignedIn('/me');
  await app.disturb({ path: '/api/auth/token/refresh', times: 1, dropped: true, carriedOut: true });
  await app.disturb({ path: '/api/v2/*', times: 1, expireToken: true });
  await page.getByTestId('tab-bookshelf').click();
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.click();
  await page.getByText('The Red Kite').first().waitFor();

  await app.disturb({ path: '/api/auth/token/refresh', times: 1, dropped: true, carriedOut: true });
  await app.disturb({ path: '/api/user/profile', times: 1, expireToken: true });
  await page.reload();
  const reload = page.getByRole('button', { name: 'Reload' });
  await reload.click();
  await page.getByText('The Red Kite').first().waitFor();
});

test('a session that the service has ended says so and asks to sign in, and the next user finds nothing of it', async () => {
  const page = await app.openSignedIn('/learn/the-red-kite');
  // Only then has the story been opened, and is remembered.
  await page.waitForURL('**page=1');
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByTestId('recent-book-the-red-kite').waitFor();

  await app.disturb({ path: '/api/auth/token/refresh', status: 401 });
  await app.disturb({ path: '/api/*', expireToken: true });
  await page.getByTestId('tab-me').click();
  await page.getByRole('status').getByText('Your sign-in has expired').waitFor();
  await page.getByTestId('auth-entry-sms').waitFor();

  await app.disturb();
  const phone = await app.signIn(page);
  await page.getByText(phone.slice(-4)).first().waitFor();
  await page.getByTestId('tab-bookshelf').click();
  await page.getByText('The Red Kite').first().waitFor();
  expect(await page.getByTestId('recent-book-the-red-kite').count()).toBe(0);
});

test('without a connection everything says so, and goes on when it is back', async () => {
  const page = await app.openSignedIn('/');
  // The scripts and texts of all pages come by themselves, a moment after the first page.
  const here = (file: string) =>
    page.waitForFunction((part) => performance.getEntriesByType('resource').some(({ name }) => name.includes(part)), file);
  await Promise.all([...['/study-', '/book-en-'].map(here), book(page).waitFor()]);
  await page.context().setOffline(true);
  await book(page).click();
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await page.context().setOffline(false);
  await page.getByTestId('reader-page-1').waitFor();

  await page.route('**/api/**', (route) => route.abort());
  await page.reload();
  await page.getByRole('heading', { name: 'Temporarily unavailable' }).waitFor();
  await page.unroute('**/api/**');
  await page.getByRole('button', { name: 'Reload' }).click();
  await page.getByTestId('reader-page-1').waitFor();
});

test('nothing of one user is sent, shown or kept for the next one on the same device', async () => {
  const page = await app.open();
  await app.agree(page);
  await page.getByTestId('auth-entry-sms').waitFor();
  const before = await records(page);
  await app.signIn(page);
  await book(page).click();
  await page.getByTestId('sentence-audio-button-page_001_sentence_001').click();
  await page.goBack();
  await page.getByTestId('tab-me').click();
  await profile(page).waitFor();

  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByTestId('auth-entry-sms').waitFor();
  const ofDevice = ['fennostrada.dictionary.coachmark.seen.v1', 'fennostrada_app_auth_last_login_method'];
  await expect.poll(() => records(page)).toEqual([...before, ...ofDevice.map((key) => `preferences/${key}`)].toSorted());

  const senders = new Set<string | null>();
  page.on('request', (request) => senders.add(senderOf(request.headers())));
  const phone = await app.signIn(page);
  await book(page).waitFor();
  expect(await page.getByText('Recently visited').count()).toBe(0);
  await page.getByTestId('tab-me').click();
  await page.getByText(`138****${phone.slice(-4)}`).waitFor();
  senders.delete(null);
  expect(senders.size).toBe(1);
});

test('digits count, too, when a Japanese keyboard writes them wide', async () => {
  const page = await app.open('/me');
  await app.agree(page);
  await page.getByTestId('auth-entry-sms').click();
  const phone = page.getByLabel('Phone number');
  await phone.click();
  const keyboard = await page.context().newCDPSession(page);
  for (const text of ['１', '１３', '１３８']) {
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await keyboard.send('Input.insertText', { text: '１３８' });
  await page.keyboard.type('00138000');
  expect(await phone.inputValue()).toBe('138 0013 8000');
});

test('what could not be sent before a sign-out is never sent as another user', async () => {
  const page = await app.openSignedIn('/learn/the-red-kite?section=vocabulary');
  await app.disturb({ path: '*/wordbook/sync', status: 503 });
  await app.disturb({ path: '/api/auth/logout', delay: 1500 });
  const senders = new Set<string | null>();
  page.on('request', (request) => {
    if (request.url().endsWith('/wordbook/sync')) senders.add(senderOf(request.headers()));
  });
  await addWordAndGoToMe(page);
  await page.clock.install();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByTestId('auth-entry-sms').waitFor();
  // By then everything that waits has been sent.
  await page.clock.runFor(2_500);
  expect([senders.size, senders.has(null)]).toEqual([1, false]);
});

test('what could not be sent before a sign-out is named, and sent when the same parent returns after another one', async () => {
  const page = await app.open('/learn/the-red-kite?section=vocabulary');
  await app.agree(page);
  const phone = await app.signIn(page);
  await app.disturb({ path: '*/wordbook/sync', status: 503 });
  await addWordAndGoToMe(page);
  await app.disturb({ path: '*/conversation/attachments', status: 503 });
  await page.getByTestId('profile-support-entry').click();
  await page.getByTestId('plus_action_button').click();
  const photo = { name: 'page.png', mimeType: 'image/png', buffer: await page.screenshot() };
  await page.locator('[data-testid=attachment_action_image] input').setInputFiles(photo);
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page
    .getByText(/Not sent yet: Changes to the wordbook · Messages to support .*\. It waits/)
    .last()
    .waitFor();
  await app.disturb();
  await app.signIn(page);
  await page.getByTestId('tab-me').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  const taken = page.waitForResponse((response) => response.url().endsWith('/wordbook/sync') && response.ok());
  await app.signIn(page, phone);
  await taken;
  await page.getByTestId('tab-me').click();
  await page.getByTestId('profile-support-entry').click();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByRole('log').locator('img').waitFor();
});

test('what a child has heard reaches the service, although the guardian signs out before it is tried again', async () => {
  await app.disturb({ path: '*/audio-taps', times: 1, status: 503 });
  const page = await app.openSignedIn();
  await book(page).click();
  const answer = (status: number) =>
    page.waitForResponse((response) => response.url().endsWith('/audio-taps') && response.status() === status);
  const refused = answer(503);
  await page.getByTestId('sentence-audio-button-page_001_sentence_001').click();
  await refused;
  await page.goBack();
  await page.getByTestId('tab-me').click();
  const taken = answer(200);
  await page.getByRole('button', { name: 'Sign out' }).click();
  await taken;
  await page.getByTestId('auth-entry-sms').waitFor();
});
