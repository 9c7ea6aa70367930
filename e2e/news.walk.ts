import { afterAll, beforeAll, expect, test } from 'vitest';
import { App } from './app';

let app: App;
beforeAll(async () => void (app = await App.start()));
afterAll(() => app.stop());

test('a guardian reads what is new, until nothing is unread on any page', async () => {
  await app.tell([
    { id: 1, title: 'First', content: 'Hello [there](https://www.fennostrada.cn/app/learn/the-red-kite)' },
    {
      id: 2,
      title: 'Second',
      content: '<script>alert(1)</script> [Win](javascript:alert(1))',
      publishTime: '2024-05-01T08:30:00Z',
    },
    { id: 3, title: 'Third', content: 'Gone soon', publishTime: '2024-05-01T08:31:00Z' },
  ]);
  const page = await app.openSignedIn('/me');
  const entry = page.getByTestId('profile-notifications-entry');
  await entry.getByText('3', { exact: true }).waitFor();
  await entry.click();
  await page.getByRole('button', { name: 'Second' }).click();
  await page.getByText('<script>alert(1)</script>').waitFor();
  await page.getByRole('button', { name: 'Win' }).click();
  await page.getByText("Couldn't open the link").first().waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.poll(() => page.getByText('Unread ·').count()).toBe(2);

  await page.getByRole('button', { name: 'Third' }).click();
  await page.getByText('Gone soon').waitFor();
  await app.tell([{ id: 1, title: 'First', content: 'Hello [there](https://www.fennostrada.cn/app/learn/the-red-kite)' }]);
  await page.getByRole('button', { name: 'Refresh notification' }).click();
  await page.getByText('This notification was withdrawn').waitFor();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.poll(() => page.getByRole('button', { name: 'Third' }).count()).toBe(0);
  await page.getByRole('button', { name: 'Mark all read' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => page.getByText('Unread ·').count()).toBe(0);
  await page.getByRole('button', { name: 'First' }).click();
  await page.getByRole('link', { name: 'there' }).click();
  await page.waitForURL(/\/learn\/the-red-kite/);
  await page.goto(`${app.address}/me`);
  await entry.waitFor();
  await expect.poll(() => page.getByTestId('tab-me').textContent()).toBe('Me');
});
