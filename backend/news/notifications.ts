import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, notFound } from '../server/answers';
import { id, instant, list, object, orNull, text, textLike } from '../server/checks';
import { editedFile } from '../server/edited-file';
import type { User } from '../server/sessions';
import { firstNotifications } from './first-news';
import { read, written } from './written';

const notification = object({
  id,
  title: written,
  /** Markdown. */
  content: written,
  /** Who signs it; without a name it comes from the system. */
  sender: orNull(text),
  /** Without a time it greets new accounts. */
  publishTime: orNull(instant),
  expireTime: orNull(instant),
});
type Notification = ReturnType<typeof notification>;

const pageSize = 20;

/** The notifications for all families, from `notifications.json` in the data folder. One that is removed there is withdrawn. */
export function notifications({ dataFolder, library, sessions: { signedIn } }: Backend): Hono {
  const all = editedFile(
    dataFolder,
    'notifications.json',
    () => firstNotifications(library),
    list(notification, { atMost: 1000 }),
    [],
  );

  /** The newest first. */
  const tell = (user: User) => {
    const reads = user.table<string>('notification-reads');
    const now = Date.now();
    const told = all().flatMap((one) => {
      const time = one.publishTime ?? user.account.createdAt;
      const shown = Date.parse(time) <= now && (one.expireTime === null || Date.parse(one.expireTime) > now);
      return shown ? [{ ...one, time, place: placeOf(time, one.id), readTime: reads.get(String(one.id)) ?? null }] : [];
    });
    return told.sort((one, other) => (one.place < other.place ? 1 : -1));
  };

  const find = (c: Context, user: User) => {
    const found = tell(user).find((one) => String(one.id) === c.req.param('id'));
    if (!found) throw notFound();
    return found;
  };

  const markRead = (user: User, read: readonly Pick<Notification, 'id'>[]): void => {
    const reads = user.table<string>('notification-reads');
    for (const one of read) if (!reads.has(String(one.id))) reads.set(String(one.id), new Date().toISOString());
  };

  const sent = (c: Context, one: ReturnType<typeof tell>[number]) => ({
    id: one.id,
    title: read(c, one.title),
    content: read(c, one.content),
    sourceType: one.sender === null ? 'SYSTEM' : 'ADMIN',
    senderUsername: one.sender,
    publishTime: one.time,
    expireTime: one.expireTime,
    isRead: one.readTime !== null,
    readTime: one.readTime,
  });

  const root = '/api/v1/user/notifications';
  return new Hono()
    .get(`${root}/unread-count`, signedIn, (c) => answer(c, tell(c.var.user).filter(({ readTime }) => readTime === null).length))
    .get(`${root}/timeline`, signedIn, (c) => {
      const size = Math.min(Number(textLike(/^[1-9]\d{0,2}$/)(c.req.query('size') ?? String(pageSize), 'size')), 100);
      const cursor = c.req.query('cursor');
      // The place itself, not the number of those before: others come and go while the list is read.
      const rest = tell(c.var.user).filter(({ place }) => cursor === undefined || place < cursor);
      const records = rest.slice(0, size);
      return answer(c, {
        records: records.map((one) => sent(c, one)),
        nextCursor: rest.length > size ? records.at(-1)?.place : null,
      });
    })
    .post(`${root}/read-all`, signedIn, (c) => {
      markRead(c.var.user, tell(c.var.user));
      return answer(c, null);
    })
    .get(`${root}/:id`, signedIn, (c) => answer(c, sent(c, find(c, c.var.user))))
    .post(`${root}/:id/read`, signedIn, (c) => {
      markRead(c.var.user, [find(c, c.var.user)]);
      return answer(c, null);
    });
}

/** Texts in the order of time; what came at once, in the order of its numbers. */
const placeOf = (time: string, number: number): string => `${new Date(time).toISOString()}.${String(number).padStart(16, '0')}`;
