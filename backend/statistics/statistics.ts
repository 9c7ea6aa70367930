import { type Context, Hono } from 'hono';
import { cover } from '../library/library';
import { answer } from '../server/answers';
import type { Backend } from '../server/backend';
import { type Check, instant, oneOf, textLike } from '../server/checks';
import type { User } from '../server/sessions';
import { calendarOf, type Day } from './calendar';
import { dailyLog } from './daily-log';
import { recordsOf } from './records';
import { whoIsSeen } from './sharing';
import { snapshotOf } from './snapshot';

/** Families in China share one time zone; those elsewhere told theirs with the sign-in. */
const versions = {
  v1: { schemaVersion: 1, timeZoneOf: () => 'Asia/Shanghai' },
  v2: { schemaVersion: 2, timeZoneOf: ({ account }: User) => account.timeZone ?? 'UTC' },
} as const;

const window = oneOf('30', '90');
const cursor = textLike(/^\d{1,6}$/);

const calendarDay: Check<Day> = (value, field) => {
  const day = textLike(/^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/)(value, field);
  return oneOf(new Date(Date.parse(day)).toISOString().slice(0, 10))(day, field);
};

/** What a child has done, counted from the events that are kept. Nothing here is stored, so nothing can disagree. */
export function statistics(backend: Backend): Hono {
  const { library, exercises, mediaSigner, sessions } = backend;
  const routes = new Hono();

  for (const [version, { schemaVersion, timeZoneOf }] of Object.entries(versions)) {
    const frameOf = (c: Context, viewer: User) => {
      const shareId = c.req.query('shareId');
      const user = shareId === undefined ? viewer : whoIsSeen(backend, viewer, shareId);
      const timezone = timeZoneOf(user);
      return { user, dayOf: calendarOf(timezone), echo: { ...(shareId !== undefined && { shareId }), schemaVersion, timezone } };
    };

    routes
      .get(`/api/${version}/learning/statistics`, sessions.signedIn, (c) => {
        const days = Number(window(c.req.query('days'), 'days'));
        const { user, dayOf, echo } = frameOf(c, c.var.user);
        const asOf = Date.now();
        const records = recordsOf(user, dayOf);
        const { byBook, ...snapshot } = snapshotOf({ library, exercises, user, records, today: dayOf(asOf), days });
        return answer(c, {
          ...echo,
          asOf: new Date(asOf).toISOString(),
          ...snapshot,
          byBook: byBook.map((book) => ({ ...book, coverUrl: mediaSigner.sign(c, library.get(book.bookKey), cover, aDay) })),
        });
      })
      .get(`/api/${version}/learning/statistics/daily-log`, sessions.signedIn, (c) => {
        const day = calendarDay(c.req.query('date'), 'date');
        const asOf = instant(c.req.query('asOf'), 'asOf');
        const from = Number(cursor(c.req.query('cursor') ?? '0', 'cursor'));
        const { user, dayOf, echo } = frameOf(c, c.var.user);
        const records = recordsOf(user, dayOf).filter(({ arrivedAt }) => arrivedAt <= Date.parse(asOf));
        return answer(c, { ...echo, date: day, asOf, ...dailyLog({ library, user, records, day, dayOf, from }) });
      });
  }
  return routes;
}

/** Seconds for which the address of a cover works: nobody asks for new ones while the page is open. */
const aDay = 24 * 60 * 60;
