import { beforeEach, expect, test } from 'vitest';
import { testService } from '../test-service';

const bookKey = 'the-red-kite';
const occurredAt = '2026-03-01T08:00:00.000Z';
const activityId = (name: string) => name.padEnd(32, '_');

let service: ReturnType<typeof testService>;
let child: Awaited<ReturnType<typeof service.signIn>>;
let revisionId: number;

const get = async (path: string, token = child.token) => (await service.ask(path, { token })).body.data;
const post = (path: string, body: unknown) => service.ask(path, { token: child.token, body });

beforeEach(async () => {
  service = testService();
  child = await service.signIn();
  ({ revisionId } = await get(`/api/v1/learning/books/${bookKey}/wordbook-state`));
});

test('each sound that was heard gets its own verdict, and counts once', async () => {
  const tap = (name: string, change: object) => ({
    eventId: activityId(name),
    bookKey,
    revisionId,
    contentId: 'page_001_sentence_001',
    kind: 'ORIGINAL',
    entry: 'READER',
    occurredAt,
    ...change,
  });
  const cases = [
    ['sentence', {}, 'ACCEPTED'],
    ['study-word', { entry: 'LEARNING', kind: 'WORD', contentId: 'word:word_001:pronunciation' }, 'ACCEPTED'],
    ['looked-up', { entry: 'READER_WORD', kind: 'WORD', contentId: 'page_001_sentence_001_word_005' }, 'ACCEPTED'],
    ['saved-word', { entry: 'WORDBOOK_WORD', kind: 'WORD', contentId: 'hill', bookKey: null, revisionId: null }, 'ACCEPTED'],
    ['question', { entry: 'LEARNING', kind: 'LISTENING', contentId: 'listening:listening_word_1' }, 'ACCEPTED'],
    ['speech-sound', { entry: 'LEARNING', kind: 'LISTENING', contentId: 'phoneme:phonetic_assembly_1:A' }, 'ACCEPTED'],
    ['no-speech-sound', { entry: 'LEARNING', kind: 'LISTENING', contentId: 'phoneme:phonetic_assembly_1:Q' }, 'INVALID_CONTENT'],
    ['no-sentence', { contentId: 'page_009_sentence_001' }, 'INVALID_CONTENT'],
    ['wrong-kind', { entry: 'LEARNING', kind: 'EXAMPLE', contentId: 'word:word_001:pronunciation' }, 'INVALID_CONTENT'],
    ['no-time', { occurredAt: 'yesterday' }, 'INVALID_CONTENT'],
    ['old-revision', { revisionId: 7 }, 'UNAVAILABLE'],
    ['no-book', { bookKey: 'the-blue-kite' }, 'UNAVAILABLE'],
  ] as const;
  const batch = { ownerUserId: child.user.id, taps: cases.map(([name, change]) => tap(name, change)) };
  const verdicts = cases.map(([name, , status]) => ({ eventId: activityId(name), status }));
  expect((await post('/api/v1/learning/audio-taps', batch)).body.data).toEqual(verdicts);
  expect((await post('/api/v1/learning/audio-taps', batch)).body.data).toEqual(verdicts);

  const changed = { ...batch, taps: [tap('sentence', { contentId: 'page_002_sentence_001' })] };
  expect((await post('/api/v1/learning/audio-taps', changed)).body.data[0].status).toBe('CONFLICT');
});

test('records of one child never reach another', async () => {
  const other = await service.signIn('13900139000');
  const events = [{ sessionId: activityId('round'), bookKey, revisionId, phase: 'STARTED', occurredAt }];
  expect((await post('/api/v1/learning/reading-boundaries', { ownerUserId: other.user.id, events })).status).toBe(403);
  expect((await post('/api/v1/learning/reading-boundaries', { ownerUserId: child.user.id, events })).body.data).toEqual([
    { eventId: `${activityId('round')}_STARTED`, status: 'ACCEPTED' },
  ]);
  expect(await get('/api/v1/learning/books')).toEqual([{ bookKey, revisionId, badgeCount: 0, lastLearnedAt: occurredAt }]);
  expect(await get('/api/v1/learning/books', other.token)).toEqual([]);
});

test('a tablet whose clock runs ahead keeps no book at the top of the shelf for long', async () => {
  const events = [{ sessionId: activityId('ahead'), bookKey, revisionId, phase: 'STARTED', occurredAt: '2999-01-01T00:00:00Z' }];
  await post('/api/v1/learning/reading-boundaries', { ownerUserId: child.user.id, events });
  const [{ lastLearnedAt }] = await get('/api/v1/learning/books');
  expect(Date.parse(lastLearnedAt)).toBeLessThanOrEqual(Date.now());
});

test('the first whole read-along earns the badge, once, also when its answer got lost', async () => {
  const path = `/api/v1/learning/books/${bookKey}/follow-along`;
  const finish = async (name: string) =>
    (await post(`${path}/completions`, { revisionId, sessionId: activityId(name) })).body.data;
  expect(await get(path)).toEqual({ completedRounds: 0, badgeAwarded: false });
  expect(await finish('one')).toMatchObject({ completedRounds: 1, newlyAwardedBadge: true });
  expect(await finish('one')).toMatchObject({ completedRounds: 1, newlyAwardedBadge: true });
  expect(await finish('two')).toMatchObject({ completedRounds: 2, newlyAwardedBadge: false, badgeAwardedAt: expect.any(String) });
  expect(await get(path)).toEqual({ completedRounds: 2, badgeAwarded: true });
  expect((await get('/api/v1/learning/books'))[0].badgeCount).toBe(1);
});
