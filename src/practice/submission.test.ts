import { beforeAll, expect, test } from 'vitest';
import { BookContentService } from '../books/book-content-service';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { capabilities } from '../books/test-capabilities';
import { readAppFeatureFlags } from '../foundation/feature-flags';
import { scriptedApi } from '../foundation/scripted-service';
import { showTexts } from '../l10n/texts';
import { memoryPlatform } from '../platform/memory-platform';
import { BookExercises } from './book-exercises';
import { choosing } from './choice/answer';
import { Submission } from './submission';

beforeAll(() => showTexts('en'));

const identity = {
  projectionVersion: 2,
  bookKey: 'panda',
  revisionId: 3,
  revisionNumber: 1,
  contentSha256: 'a'.repeat(64),
  requestedContentLocale: 'en',
  resolvedContentLocale: 'en',
  availableContentLocales: ['en'],
} as const;
const verdict = {
  attemptId: 1,
  exerciseId: 'match_1',
  correct: true,
  score: 1,
  maxScore: 1,
  submittedAt: '2026-01-01T08:00:00Z',
};

const options = [
  { id: 'A', text: 'hill' },
  { id: 'B', text: 'kite' },
];

/** One visit to a book on a device, which the next visit may find as this one left it. */
async function visit(platform = memoryPlatform(), judge = async (): Promise<unknown> => verdict) {
  const preference = new ContentLocalePreference(platform.loadPreferences, () => 'en');
  await preference.loadTeachingLanguage();
  const answers: unknown[] = [];
  const service = { judge, attempts: [] as unknown[] };
  const { api } = scriptedApi({
    'GET /api/v2/fennostradas/capabilities': () => capabilities,
    '*': async ({ method, body }) => {
      if (method === 'GET') return { ...identity, content: { attempts: service.attempts } };
      answers.push(body);
      const content = await service.judge();
      return content instanceof Response ? content : { ...identity, content };
    },
  });
  preference.recordContentIdentity(identity);
  const flags = () =>
    readAppFeatureFlags({ remoteConfigBool: (_, otherwise) => otherwise ?? false, remoteConfigString: () => '' });
  const records = await platform.loadPreferences();
  const exercises = new BookExercises(
    {
      content: new BookContentService({ api, records, reachable: (address) => address }, preference),
      flags,
      records,
      report: () => undefined,
      session: new AbortController().signal,
    },
    'panda',
  );
  const submission = new Submission(exercises, 'match_1', choosing(options));
  submission.follow();
  const keys = () => new Set(answers.map((answer) => (answer as { idempotencyKey: string }).idempotencyKey));
  return { platform, service, exercises, answers, keys, submission, choose: (id: string) => submission.edit(() => id) };
}

const offline = () => Promise.reject(new Error('offline'));

test('an answer that got lost on the way is sent after a reload, and counts once', async () => {
  const first = await visit(undefined, offline);
  first.choose('B');
  await first.submission.submit();
  expect(first.submission.state.get()).toEqual({
    answer: 'B',
    submitting: false,
    result: null,
    notice: 'practiceNetworkFailed',
  });
  await first.submission.submit();

  const second = await visit(first.platform);
  expect(second.submission.state.get()).toMatchObject({ answer: 'B', submitting: true, notice: null });
  await expect.poll(() => second.submission.state.get().result?.correct).toBe(true);
  expect(new Set([...first.keys(), ...second.keys()]).size).toBe(1);
});

test('a verdict that got lost on the way is there once the history comes', async () => {
  const first = await visit(undefined, offline);
  first.choose('B');
  await first.submission.submit();
  const second = await visit(first.platform, offline);
  await expect.poll(() => second.submission.state.get().notice).toBe('practiceNetworkFailed');
  second.service.attempts = [{ ...verdict, answer: 'B' }];
  await second.exercises.history.load();
  expect(second.submission.state.get()).toMatchObject({ answer: 'B', notice: null, result: { correct: true } });
});

test('what a child does before the history comes stays', async () => {
  const { submission, service, exercises, choose } = await visit();
  service.attempts = [{ ...verdict, answer: 'B' }];
  choose('A');
  await exercises.history.load();
  expect(submission.state.get()).toMatchObject({ answer: 'A', result: null });
});

test('an answer does not change while it is judged, and a changed one is another', async () => {
  const { submission, service, keys, choose } = await visit();
  let judged = (_: unknown) => undefined as void;
  service.judge = () => new Promise((resolve) => (judged = resolve));
  choose('A');
  const sent = submission.submit();
  choose('B');
  await expect.poll(() => keys().size).toBe(1);
  judged({ ...verdict, correct: false });
  await sent;
  expect(submission.state.get()).toMatchObject({ answer: 'A', result: { correct: false } });
  choose('A');
  expect(submission.state.get().result).toBeNull();
  service.judge = async () => verdict;
  await submission.submit();
  expect(keys().size).toBe(2);
});

test.each([
  ['a newer edition of the book', async () => new Response(null, { status: 409 }), 'practiceVersionChanged'],
  ['a service that fails', async () => new Response(null, { status: 503 }), 'practiceNetworkFailed'],
  ['a verdict on another exercise', async () => ({ ...verdict, exerciseId: 'match_2' }), 'practiceInvalidResult'],
  ['a damaged verdict', async () => ({ ...verdict, durationMs: 1.5 }), 'practiceInvalidResult'],
])('%s is told, and the answer stays', async (_, judge, notice) => {
  const { submission, service, choose } = await visit();
  service.judge = judge;
  choose('A');
  await submission.submit();
  expect(submission.state.get()).toEqual({ answer: 'A', submitting: false, result: null, notice });
});
