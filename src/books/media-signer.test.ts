/*
 * Runs the signer against a scripted service and a fake clock, so that each test can count the
 * requests sent and decide the answer. The first tests cover how long addresses are kept and
 * shared, the others how failures are reported and what is refused before sending or after the
 * answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { scriptedApi, type ReceivedRequest, type ScriptedAnswer } from '../foundation/scripted-service';
import { MediaSigner } from './media-signer';
import { OpenEditions } from './open-editions';

const book = { bookKey: 'panda', revisionId: 3, signPath: '/api/v1/fennostradas/panda/media/sign' };
const page = ['assets/pictures/1.webp', 'assets/recordings/1.mp3'];

/**
 * Echoes the references asked for, with five minutes to run. `changes` overrides fields of the
 * whole answer, `asset` those of each item, so a test can spoil one thing at a time.
 */
function answerTo({ body }: Pick<ReceivedRequest, 'body'>, changes: object = {}, asset: object = {}) {
  const { assetRefs } = body as { readonly assetRefs: readonly string[] };
  return {
    revisionId: 3,
    schemeVersion: 'FNW2',
    expiresAt: new Date(Date.now() + 300_000).toISOString(),
    assets: assetRefs.map((assetRef) => ({
      assetRef,
      mediaType: 'IMAGE',
      size: 10,
      url: `https://media.fennostrada.cn/${assetRef}?t=${Date.now()}`,
      ...asset,
    })),
    ...changes,
  };
}

function signer(answer: ScriptedAnswer = (request) => answerTo(request), production = true) {
  const { api, requests } = scriptedApi({ '*': answer });
  const editions = new OpenEditions(() => undefined);
  const mediaOrigin = 'https://media.fennostrada.cn';
  return { requests, signer: new MediaSigner({ api, production, mediaOrigin, editions, reachable: (address) => address }) };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an address is used until half a minute before it ends, and then signed again', async () => {
  const { requests, signer: media } = signer();
  const first = await media.signMedia(page, book);
  expect(requests[0]?.headers.get('If-Match')).toBe('"fennostrada-revision-3"');
  // 300,000 ms of validity less the margin of 30,000.
  expect(media.timeUntilMediaRenewal(page, book)).toBe(270_000);
  vi.advanceTimersByTime(269_000);
  expect(await media.signMedia(page, book)).toEqual(first);
  // Now 271 seconds have passed and 29 are left, under the margin.
  vi.advanceTimersByTime(2_000);
  expect(await media.signMedia(page, book)).not.toEqual(first);
  expect(requests).toHaveLength(2);
  // Forced, so it is sent although this address still has time left.
  await media.signMedia(page.slice(0, 1), book, true);
  expect(requests).toHaveLength(3);
});

test('the same pages asked for twice at once are signed once', async () => {
  const { requests, signer: media } = signer();
  // The order differs, but the references are sorted before they form the key of the shared
  // request.
  await Promise.all([media.signMedia(page, book), media.signMedia(page.toReversed(), book)]);
  expect(requests).toHaveLength(1);
});

test.each([
  ['a new edition of the book', 409, 'PUBLICATION_REVISION_CHANGED', '绘本内容版本已更新'],
  ['a missing picture', 404, 'NOT_FOUND', '媒体签发资源不存在'],
])('%s is told apart from a missing book', async (_, status, errorCode, message) => {
  const { signer: media } = signer(() => Response.json({ errorCode }, { status }));
  await expect(media.signMedia(page, book)).rejects.toThrow(message);
});

test.each([
  ['a way out of the book', ['assets/a/../../secret'], book],
  ['the same reference twice', ['assets/a', 'assets/a'], book],
  ['more than a batch', Array.from({ length: 33 }, (_, index) => `assets/${index}`), book],
  ['a path of another book', page, { ...book, signPath: '/api/v1/fennostradas/fox/media/sign' }],
])('%s is never sent', async (_, refs, context) => {
  const { requests, signer: media } = signer();
  await expect(media.signMedia(refs, context)).rejects.toThrow('媒体');
  expect(requests).toHaveLength(0);
});

test.each([
  ['another revision', { revisionId: 4 }, {}, false],
  ['hardly any time left', { expiresAt: new Date(20_000).toISOString() }, {}, false],
  ['a reference that was not asked for', {}, { assetRef: 'assets/other' }, false],
  ['plain http from elsewhere', {}, { url: 'http://elsewhere.example/a' }, false],
  ['a login in the address', {}, { url: 'https://user@media.fennostrada.cn/a' }, false],
  ['a foreign origin in production', {}, { url: 'https://elsewhere.example/a' }, true],
])('an answer with %s is refused', async (_, changes, asset, production) => {
  // The row with 20 seconds left counts from zero, short of the 30 required.
  vi.setSystemTime(0);
  const { signer: media } = signer((request) => answerTo(request, changes, asset), production);
  await expect(media.signMedia(['assets/a'], book)).rejects.toThrow('媒体签发响应');
});
