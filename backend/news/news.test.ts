import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { testService } from '../test-service';

const root = '/api/v1/user/notifications';

test('a family reads its notifications page by page, and what it has read is read on all its devices', async () => {
  const { ask, signIn, dataFolder } = testService();
  const { token } = await signIn();
  const { token: other } = await signIn();
  const told = Array.from({ length: 23 }, (_, index) => ({
    id: index + 1,
    title: `News ${index + 1}`,
    content: '…',
    publishTime: `2024-05-01T08:00:${String(10 + index)}+08:00`,
  }));
  writeFileSync(join(dataFolder, 'notifications.json'), JSON.stringify(told));
  const first = (await ask(`${root}/timeline?size=20`, { token })).body.data;
  const second = (await ask(`${root}/timeline?size=20&cursor=${first.nextCursor}`, { token })).body.data;
  const titles = [...first.records, ...second.records].map(({ title }) => title);
  expect(titles).toEqual(told.map(({ title }) => title).toReversed());
  expect(second.nextCursor).toBeNull();

  await ask(`${root}/7/read`, { token, method: 'POST' });
  expect((await ask(`${root}/7`, { token: other })).body.data.isRead).toBe(true);
  expect((await ask(`${root}/unread-count`, { token: other })).body.data).toBe(22);
  await ask(`${root}/read-all`, { token: other, method: 'POST' });
  expect((await ask(`${root}/unread-count`, { token })).body.data).toBe(0);
});

test('a notification that is withdrawn or has expired is gone, and a file that isn’t sound changes nothing', async () => {
  const { ask, signIn, dataFolder } = testService();
  const { token } = await signIn();
  const path = join(dataFolder, 'notifications.json');
  const [welcome] = JSON.parse(readFileSync(path, 'utf8')) as object[];
  writeFileSync(path, JSON.stringify([welcome, { ...welcome, id: 2, expireTime: '2024-01-01T00:00:00Z' }]));
  expect((await ask(`${root}/2`, { token })).status).toBe(404);
  expect((await ask(`${root}/unread-count`, { token })).body.data).toBe(1);
  const told = vi.spyOn(console, 'error').mockReturnValue();
  writeFileSync(path, JSON.stringify([{ ...welcome, id: 'one' }]));
  const titleIn = async (tag: string) => (await ask(`${root}/1`, { token, headers: { 'Accept-Language': tag } })).body.data.title;
  expect([await titleIn('en'), await titleIn('ja')]).toEqual(['Welcome to the bookshelf', '絵本の世界へようこそ']);
  expect(told.mock.calls.join()).toContain('notifications.json[0].id');
  told.mockRestore();
});

test('the state of a promotion follows the clock, and the app can load its picture', async () => {
  const { ask, signIn, dataFolder } = testService();
  const { token } = await signIn();
  const { items } = (await ask('/api/v1/promotions', { token })).body.data;
  expect(items.map(({ state }: { state: string }) => state)).toEqual(['ACTIVE', 'UPCOMING']);
  const picture = new URL(items[0].imageUrl).pathname;
  expect((await ask(picture)).headers.get('content-type')).toBe('image/webp');
  expect((await ask('/media/promotions/..%2Fjournal.jsonl')).status).toBe(404);

  const over = { activityCode: 'over', title: 'Over', summary: 'It was nice', endsAt: '2024-05-01T08:00:00+08:00' };
  writeFileSync(join(dataFolder, 'promotions.json'), JSON.stringify([over]));
  const { state, endsAt } = (await ask('/api/v1/promotions/over', { token })).body.data;
  expect({ state, endsAt }).toEqual({ state: 'ENDED', endsAt: '2024-05-01T00:00:00.000Z' });
});
