// Rooms: src/engagement/
import { expect, test } from 'vitest';
import { app, startApp } from './started-app';

startApp();

test('a guardian reads what is new, until nothing is unread on any page', async () => {
  const first = {
    id: 1,
    title: 'First',
    content: 'Hello [there](https://www.fennostrada.cn/app/learn/the-red-kite) and [here](/wordbook)',
  };
  await app.tell([
    first,
    {
      id: 2,
      title: 'Second',
      content: '<script>alert(1)</script> [Win](java&#9;script:alert(1))',
      publishTime: '2024-05-01T08:30:00Z',
    },
    { id: 3, title: 'Third', content: 'Gone soon', publishTime: '2024-05-01T08:31:00Z' },
  ]);
  const page = await app.openSignedIn('/me');
  const entry = page.getByTestId('profile-notifications-entry');
  await entry.getByText('3', { exact: true }).waitFor();
  await page.getByTestId('tab-me').getByText('Unread updates').waitFor();
  await entry.click();
  await page
    .getByText(/Unread · 2024-05-01 \d\d:\d\d · System notice/)
    .first()
    .waitFor();
  await page.getByRole('button', { name: 'Second' }).click();
  await page.getByText('<script>alert(1)</script>').waitFor();
  await page.getByRole('button', { name: 'Win' }).click();
  await page.getByText("Couldn't open the link").first().waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.poll(() => page.getByText('Unread ·').count()).toBe(2);

  await page.getByRole('button', { name: 'Third' }).click();
  await page.getByText('Gone soon').waitFor();
  await app.tell([first]);
  await page.getByRole('button', { name: 'Refresh notification' }).click();
  await page.getByText('This notification was withdrawn').waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.poll(() => page.getByRole('button', { name: 'Third' }).count()).toBe(0);
  await page.getByRole('button', { name: 'Mark all read' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => page.getByText('Unread ·').count()).toBe(0);
  await page.getByRole('button', { name: 'First' }).click();
  await page.getByText('here', { exact: true }).click();
  await page.waitForURL(/\/wordbook$/);
  await page.getByTestId('tab-me').click();
  await entry.click();
  await page.getByRole('button', { name: 'First' }).click();
  await page.getByRole('link', { name: 'there' }).click();
  await page.waitForURL(/\/learn\/the-red-kite/);
  const counted = page.waitForResponse(/unread-count/);
  await page.goto(`${app.address}/me`);
  await counted;
  await entry.waitFor();
  await expect.poll(() => entry.getByText(/^\d+$/).count()).toBe(0);
});

test('the Me tab announces a newer version, and a required one covers every page until it is there', async () => {
  const page = await app.openSignedIn('/me');
  const version = page.getByTestId('profile-version-entry');
  await version.click();
  await page.getByText("You're on the latest version").waitFor();
  await page.getByRole('button', { name: 'Got it' }).click();
  await app.disturb({ path: '/api/config/client', status: 503 });
  await version.click();
  await page.getByText("Couldn't get update info").waitFor();
  await page.getByRole('button', { name: 'Got it' }).click();
  await app.disturb();

  await app.configure({ 'client.update.web': { latestVersion: '99.0', minVersion: '98.0' } });
  await page.goto(`${app.address}/learn/the-red-kite`);
  const dialog = page.getByTestId('app-update-dialog');
  await dialog.getByText('Latest version: 99.0').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  // The browser has closed it, and it comes back.
  await expect.poll(() => dialog.evaluate((shown) => shown.matches(':modal'))).toBe(true);
  await page.goBack();
  await page.waitForURL('**/learn/the-red-kite**');
  expect(await dialog.isVisible()).toBe(true);
  await app.configure({});
  await dialog.getByRole('button', { name: 'Update now' }).click();
  await page.getByTestId('reader-page-1').waitFor();
  await expect.poll(() => dialog.count()).toBe(0);
});

test('an answer of support shows on the shelf, and leads to the chat', async () => {
  const page = await app.openSignedIn('/me');
  await page.getByTestId('profile-support-entry').click();
  await page.getByRole('textbox').fill('Hello?');
  await page.getByRole('button', { name: 'Send' }).click();
  const desk = await app.open('/api/support/desk', { viewport: { width: 900, height: 700 } });
  await desk.getByRole('listitem').getByText('Hello?').waitFor();
  await page.goto(`${app.address}/learn/the-red-kite`);
  await desk.getByRole('textbox').fill('Good morning!');
  await desk.getByRole('button', { name: 'Send' }).click();
  await page.waitForTimeout(6000);
  const banner = page.getByTestId('support_chat_unread_banner');
  expect(await banner.count()).toBe(0);
  await page.getByRole('button', { name: 'Back' }).click();
  // A mouse that pushes it aside only a little doesn't press it.
  await banner.hover();
  await page.mouse.down();
  await page.mouse.move(240, 700);
  await page.mouse.up();
  expect(new URL(page.url()).pathname).toBe('/');
  await banner.click();
  await page.getByText('Good morning!').waitFor();
});

test('promotions carry a dot until the guardian has seen them, also after a new start', async () => {
  const page = await app.openSignedIn('/me');
  const entry = page.getByTestId('profile-promotion-center-entry');
  await entry.getByText('New activities available').waitFor();
  await entry.click();
  const picture = page.getByRole('button', { name: 'Seven evenings' }).locator('img');
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  await page.getByRole('button', { name: 'Seven evenings' }).click();
  await page.getByRole('heading', { name: 'Terms' }).waitFor();
  await page.goto(`${app.address}/me`);
  await page.getByTestId('profile-notifications-entry').getByText(/^\d$/).waitFor();
  await expect.poll(() => entry.getByText('New activities available').count()).toBe(0);
});

test('the home screen of a phone shows who is signed in, until they sign out', async () => {
  const page = await app.open('/devices');
  await page.getByRole('button', { name: 'Xiaomi' }).click();
  await app.agree(page);
  await app.signIn(page);
  const widget = () => page.evaluate(() => JSON.parse(localStorage.getItem('played-widgets') ?? '{}') as { drawnAt?: string });
  await expect.poll(async () => (await widget()).drawnAt).toBeTruthy();
  await page.getByTestId('tab-me').click();
  await page.getByTestId('profile-learning-widgets-entry').click();
  await page.getByRole('heading', { name: 'How to add' }).waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByTestId('auth-entry-sms').waitFor();
  await expect.poll(widget).toEqual({});
});
