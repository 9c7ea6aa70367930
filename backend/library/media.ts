import { Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, notFound, revisionChanged } from '../server/answers';
import { bodyOf, list, object, text, textLike } from '../server/checks';
import { sendSigned } from './media-signer';

const assetRef = textLike(/^assets\/[A-Za-z0-9](?!.*(\.\.|\/\/))[A-Za-z0-9._/-]{0,248}$/);

/** Signs the names of a book's pictures and recordings, and sends what lies at the signed addresses. */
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
