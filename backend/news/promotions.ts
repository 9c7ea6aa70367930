import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Context, Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import type { Backend } from '../backend';
import { answer, notFound } from '../server/answers';
import { count, id, instant, list, object, oneOf, orNull, text, textLike } from '../server/checks';
import { editedFile } from '../server/edited-file';
import { firstPromotions } from './first-news';
import { read, written } from './written';

const pictureName = /^[\w-]+\.(png|jpe?g|webp)$/;

const promotion = object({
  activityCode: textLike(/^[a-z0-9_]{1,64}$/),
  title: written,
  summary: written,
  /** Markdown. */
  content: orNull(written),
  terms: orNull(list(written, { atMost: 20 })),
  badge: orNull(written),
  /** A file in the folder `promotion-pictures` beside this one. */
  picture: orNull(textLike(pictureName)),
  startsAt: orNull(instant),
  endsAt: orNull(instant),
  /** Only when it isn't to follow from the times. */
  state: orNull(oneOf('UPCOMING', 'ACTIVE', 'ENDED', 'UNAVAILABLE')),
  /** A higher one makes it new again for all families. */
  promptRevision: orNull(count),
  /** What the app must be able to do for it. */
  capability: orNull(object({ type: text, version: id })),
});
type Promotion = ReturnType<typeof promotion>;

/** The host that serves such pictures in production. Apps in development ask this service for them. */
const pictureHost = 'https://static.fennostrada.cn';

function stateOf({ state, startsAt, endsAt }: Promotion): string {
  if (state) return state;
  if (startsAt && Date.parse(startsAt) > Date.now()) return 'UPCOMING';
  return endsAt && Date.parse(endsAt) <= Date.now() ? 'ENDED' : 'ACTIVE';
}

/** The promotions for all families, from `promotions.json` in the data folder. */
export function promotions({ dataFolder, library, sessions: { signedIn } }: Backend): Hono {
  const pictures = join(dataFolder, 'promotion-pictures');
  const all = editedFile(
    dataFolder,
    'promotions.json',
    () => firstPromotions(library, pictures),
    list(promotion, { atMost: 100 }),
    [],
  );

  const shared = (c: Context, one: Promotion) => ({
    activityCode: one.activityCode,
    title: read(c, one.title),
    summary: read(c, one.summary),
    badge: one.badge && read(c, one.badge),
    imageUrl: one.picture && `${pictureHost}/media/promotions/${one.picture}`,
    state: stateOf(one),
    startsAt: one.startsAt && new Date(one.startsAt).toISOString(),
    endsAt: one.endsAt && new Date(one.endsAt).toISOString(),
    capability: one.capability,
  });

  return new Hono()
    .get('/api/v1/promotions', signedIn, (c) => {
      const items = all().map((one) => ({ ...shared(c, one), promptRevision: one.promptRevision ?? 0 }));
      return answer(c, { schemaVersion: 1, items });
    })
    .get('/api/v1/promotions/:code', signedIn, (c) => {
      const one = all().find(({ activityCode }) => activityCode === c.req.param('code'));
      if (!one) throw notFound();
      return answer(c, {
        ...shared(c, one),
        noticeItems: (one.terms ?? []).map((term) => read(c, term)),
        content: one.content && { format: 'MARKDOWN', body: read(c, one.content) },
      });
    })
    .get('/media/promotions/:name', (c) => {
      const name = c.req.param('name');
      const path = join(pictures, name);
      if (!pictureName.test(name) || !existsSync(path)) throw notFound();
      return c.body(readFileSync(path), 200, { 'Content-Type': getMimeType(name) ?? 'image/png' });
    });
}
