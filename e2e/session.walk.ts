import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start()));
afterEach(() => app.disturb());
afterAll(() => app.stop());

test('tokens that expire all at once, and new ones that get lost on the way, cost a second try but not the session', async () => {
  const page = await app.openSignedIn('/me');
  await page.clock.install();
  await app.disturb({ path: '/api/auth/token/refresh', times: 1, dropped: true, carriedOut: true });
  await app.disturb({ path: '/api/v2/*', times: 1, expireToken: true });
  await page.getByTestId('tab-bookshelf').click();
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await page.clock.runFor(5000);
  await retry.click();
  await page.getByText('The Red Kite').first().waitFor();
  await page.reload();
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
