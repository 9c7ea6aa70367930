import { createHash, createHmac, timingSafeEqual } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { type Context, Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import type { Backend } from '../backend';
import { answer, isKnown, notFound, Refusal, revisionChanged } from '../server/answers';
import { bodyOf, list, object, text, textLike } from '../server/checks';
import type { Book } from './library';
import type { Store } from '../server/store';

/** Addresses of pictures and recordings that work without a token, for a while. */
export class MediaSigner {
  /** Seconds that a signed address is good for, at least. */
  lifetime = 10 * 60;

  readonly #secret: string;

  constructor(store: Store) {
    this.#secret = store.secret('media');
  }

  /** Steps of one lifetime keep the address the same for that long, so browsers needn't load the file again. */
  expiry(lifetime = this.lifetime): number {
    return (Math.ceil(Date.now() / 1000 / lifetime) + 1) * lifetime;
  }

  sign(c: Context, book: Book, assetRef: string, lifetime?: number): string {
    return this.signPath(c, `/media/${book.key}/${book.revisionId}/${assetRef}`, lifetime);
  }

  signPath(c: Context, path: string, lifetime?: number): string {
    const expiry = this.expiry(lifetime);
    return `${new URL(c.req.url).origin}${path}?auth_key=${expiry}-${this.#signature(path, expiry)}`;
  }

  /** Seconds for which the address still works; 0 when it doesn't. */
  secondsLeft(path: string, key: string | undefined): number {
    const [expiry = '', signature = ''] = (key ?? '').split('-');
    const expected = Buffer.from(this.#signature(path, Number(expiry)));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return 0;
    return Math.max(0, Math.floor(Number(expiry) - Date.now() / 1000));
  }

  #signature(path: string, expiry: number): string {
    return createHmac('sha256', this.#secret).update(`${path} ${expiry}`).digest('hex').slice(0, 32);
  }
}

const assetRef = textLike(/^assets\/[A-Za-z0-9](?!.*(\.\.|\/\/))[A-Za-z0-9._/-]{0,248}$/);

export function media({ library, mediaSigner, sessions: { signedIn } }: Backend): Hono {
  return new Hono()
    .post('/api/v1/fennostradas/:bookKey/media/sign', signedIn, async (c) => {
      const book = library.get(c.req.param('bookKey'));
      const expected = text(c.req.header('if-match'), 'If-Match');
      const { assetRefs } = await bodyOf(c, object({ assetRefs: list(assetRef, { atLeast: 1, atMost: 32 }) }));
      if (expected !== `"fennostrada-revision-${book.revisionId}"`) throw revisionChanged();
      return answer(c, {
        revisionId: book.revisionId,
        schemeVersion: 'FNW1',
        expiresAt: new Date(mediaSigner.expiry() * 1000).toISOString(),
        assets: assetRefs.map((ref) => {
          const asset = book.assets.get(ref);
          if (!asset) throw notFound();
          return { assetRef: ref, mediaType: asset.mediaType, size: asset.size, url: mediaSigner.sign(c, book, ref) };
        }),
      });
    })
    .get('/media/:bookKey/:revisionId/:assetRef{.+}', (c) =>
      sendSigned(c, mediaSigner, () => {
        const { bookKey, revisionId, assetRef: ref } = c.req.param();
        const book = library.get(bookKey);
        return String(book.revisionId) === revisionId ? book.assets.get(ref)?.path : undefined;
      }),
    );
}

/** Sends the file of a signed address, or the part of it that the player asks for. */
export async function sendSigned(c: Context, signer: MediaSigner, find: () => string | undefined): Promise<Response> {
  const secondsLeft = signer.secondsLeft(c.req.path, c.req.query('auth_key'));
  if (secondsLeft === 0) {
    throw new Refusal(403, 'MEDIA_ADDRESS_EXPIRED', { zh: '媒体地址已失效', en: 'This address no longer works' });
  }
  const path = find();
  if (path === undefined) throw notFound();
  const file = await readFile(path);

  const etag = `"${createHash('sha256').update(file).digest('hex').slice(0, 32)}"`;
  c.header('Cache-Control', `private, max-age=${secondsLeft}, immutable`);
  if (isKnown(c, etag)) return c.body(null, 304);
  c.header('Accept-Ranges', 'bytes');
  c.header('Content-Type', getMimeType(path) ?? 'application/octet-stream');

  const ifRange = c.req.header('if-range') ?? etag;
  const range = ifRange === etag ? rangeOf(c.req.header('range'), file.length) : undefined;
  if (range === undefined) return c.body(file);
  if (range === 'none') {
    c.header('Content-Range', `bytes */${file.length}`);
    return c.body(null, 416);
  }
  c.header('Content-Range', `bytes ${range.start}-${range.end}/${file.length}`);
  return c.body(file.subarray(range.start, range.end + 1), 206);
}

/** The one part that is asked for, both ends included; nothing for the whole file. */
function rangeOf(header: string | undefined, size: number): { start: number; end: number } | 'none' | undefined {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (from === '' && to === '') return undefined;
  const start = from === '' ? Math.max(0, size - Number(to)) : Number(from);
  const end = from === '' || to === '' ? size - 1 : Math.min(Number(to), size - 1);
  return start <= end ? { start, end } : 'none';
}
