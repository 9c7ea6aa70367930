import { expect, test } from 'vitest';
import { BookContentService } from '../books/book-content-service';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { MediaSigner } from '../books/media-signer';
import { capabilities } from '../books/test-capabilities';
import { ApiRequestError } from '../foundation/api';
import { testCore } from '../foundation/test-core';
import { ReaderDocuments } from './reader-documents';

const signPath = '/api/v1/fennostradas/panda/media/sign';
const pages = [1, 2, 3].map((pageNumber) => ({ pageNumber, imagePath: `assets/${pageNumber}.webp`, sentences: [] }));

async function setUp() {
  const network = { failures: [] as Error[] };
  const { core, requests } = testCore({
    'GET /api/v2/fennostradas/capabilities': () => capabilities,
    'GET /api/v2/fennostradas/panda/reader': ({ query }) => {
      const failure = network.failures.shift();
      if (failure) throw failure;
      return {
        projectionVersion: 2,
        bookKey: 'panda',
        revisionId: 3,
        revisionNumber: 1,
        contentSha256: 'a'.repeat(64),
        availableContentLocales: ['zh-Hans', 'en'],
        requestedContentLocale: query.get('contentLocale'),
        resolvedContentLocale: query.get('contentLocale'),
        content: { mediaSignPath: signPath, pages },
      };
    },
    [`POST ${signPath}`]: ({ body }) => ({
      revisionId: 3,
      schemeVersion: 'FNW1',
      expiresAt: new Date(Date.now() + 600_000).toISOString(),
      assets: (body as { readonly assetRefs: readonly string[] }).assetRefs.map((assetRef) => ({
        assetRef,
        mediaType: 'IMAGE',
        size: 1,
        url: `http://localhost/${assetRef}`,
      })),
    }),
  });
  const preference = new ContentLocalePreference(core.platform.loadPreferences, () => 'zh');
  await preference.loadTeachingLanguage();
  const { api, reachable } = core;
  const signer = new MediaSigner({ api, production: false, mediaOrigin: '', reachable, editions: preference.editions });
  const pictures: string[] = [];
  const documents = new ReaderDocuments(new BookContentService(core, preference), signer, (address) => pictures.push(address));
  const asked = () => requests.filter(({ path }) => path.endsWith('/reader')).map(({ query }) => query.get('contentLocale'));
  return { network, preference, documents, pictures, asked };
}

test('a book that was fetched ahead is there when it is opened, but not in another language', async () => {
  const { documents, preference, asked } = await setUp();
  await documents.fetchAhead('panda');
  await documents.load('panda');
  expect(asked()).toEqual(['zh-Hans']);
  await documents.load('panda');
  expect(asked()).toEqual(['zh-Hans', 'zh-Hans']);
  await documents.fetchAhead('panda');
  await preference.selectTeachingLanguage('en');
  await documents.load('panda');
  expect(asked().at(-1)).toBe('en');
});

test('one lost answer doesn’t keep a child from its book, but none waits for a second one when the first was late', async () => {
  const { documents, network, asked } = await setUp();
  for (const kind of ['connectionError', 'connectionTimeout'] as const) {
    network.failures.push(new ApiRequestError(kind));
    const ahead = documents.fetchAhead('panda');
    const opened = documents.load('panda');
    await expect(ahead).rejects.toThrow();
    if (kind === 'connectionError') await opened;
    else await expect(opened).rejects.toMatchObject({ kind });
  }
  expect(asked()).toHaveLength(3);
});

test('the picture of the page that an address names is on its way before anything can show it', async () => {
  const { documents, pictures } = await setUp();
  await documents.fetchAhead('panda', '2');
  expect(pictures).toEqual(['http://localhost/assets/2.webp']);
});
