/*
 * Checks over the service's own routes how answers are judged, kept, sent again and rewarded with
 * badges. A new service with a signed-in user stands ready before each test, along with the
 * revision of the book, which most requests have to name. The helpers read these shared variables
 * when they are called, so a test can put in another service, token or revision and go on using
 * them.
 */
import { beforeEach, expect, test } from 'vitest';
import { testService } from '../test-service';
import { countedModules } from './counted-modules';

const bookKey = 'the-red-kite';
const book = `/api/v2/learning/books/${bookKey}`;

let service: ReturnType<typeof testService>;
let token: string;
let revisionId: number;
/**
 * Never reset between tests, so a submission gets a key of its own unless a test names one. Keys
 * like "attempt:1" hold no time, and such attempts are dated by their arrival.
 */
let keys = 0;

const ask = (path: string, locale = 'en') => service.ask(`${path}?contentLocale=${locale}&revisionId=${revisionId}`, { token });
/**
 * Submits one answer and returns the whole response, so that refusals can be looked at too.
 * `content` below goes straight to what an accepted one holds.
 */
const submit = async (
  exerciseId: string,
  answer: unknown,
  { key = `attempt:${++keys}`, revision = revisionId, locale = 'en' } = {},
) =>
  service.ask(`${book}/exercises/${exerciseId}/attempts?contentLocale=${locale}`, {
    token,
    body: { revisionId: revision, idempotencyKey: key, answer },
  });
const content = async (answer: ReturnType<typeof submit>) => (await answer).body.data.content;

beforeEach(async () => {
  service = testService();
  ({ token } = await service.signIn());
  // The state of the wordbook is asked for only because it names the book's revision.
  ({ revisionId } = (await service.ask(`/api/v1/learning/books/${bookKey}/wordbook-state`, { token })).body.data);
});

test('an answer is judged, explained in the language asked for, and there again after a restart', async () => {
  // Any valid option will do here: what matters is that the reply names the correct one.
  const { correctAnswer } = await content(submit('word_match_1', 'A'));
  // Picks an option that is surely wrong: B if A is correct, otherwise A.
  const wrong = ['A', 'B'].find((name) => name !== correctAnswer);
  const judged = await content(submit('word_match_1', wrong, { locale: 'zh-Hans' }));
  expect(judged).toMatchObject({
    exerciseId: 'word_match_1',
    correct: false,
    score: 0,
    maxScore: 1,
    correctAnswer,
    moduleBadge: null,
  });
  expect(judged.explanation).toMatch(/意思是/);

  const { dataFolder } = service;
  // The first service is closed before another opens the same folder, so what the second one knows
  // has to come from what was stored.
  service.close();
  service = testService({ dataFolder });
  const { attempts, moduleBadges } = (await ask(`${book}/exercise-attempts`)).body.data.content;
  // These two belong to the reply to a submission and aren't in the list of attempts, so they are
  // taken off before comparing.
  const { moduleBadge, reused, ...kept } = judged;
  expect([moduleBadge, reused]).toEqual([null, false]);
  // Two answers were given to this exercise, and only the last is listed. Its explanation is now
  // in English although it was submitted in Chinese: the language follows the request, not the
  // attempt.
  expect(attempts).toEqual([{ ...kept, explanation: expect.stringMatching(/ means: /), answer: wrong }]);
  expect(moduleBadges).toHaveLength(countedModules.length);
  expect((await service.ask('/api/v1/learning/books', { token })).body.data).toMatchObject([{ bookKey, badgeCount: 0 }]);
});

test('an answer that is sent again counts once, and its key can’t carry another', async () => {
  const first = await content(submit('letter_spelling_1', ['A', 'B', 'C'], { key: 'attempt:same' }));
  const second = await content(submit('letter_spelling_1', ['A', 'B', 'C'], { key: 'attempt:same' }));
  // The same content, with the same attempt id, shows that no second attempt was made.
  expect(second).toEqual({ ...first, reused: true });
  // The key is known but the order of the letters differs, so this is no repetition and is
  // refused.
  expect((await submit('letter_spelling_1', ['B', 'A', 'C'], { key: 'attempt:same' })).body.errorCode).toBe(
    'IDEMPOTENCY_KEY_REUSED',
  );
  // The key is new and the answer fine; only the revision isn't one that the child can have open.
  expect((await submit('letter_spelling_1', ['A', 'B', 'C'], { revision: 7 })).body.errorCode).toBe(
    'PUBLICATION_REVISION_CHANGED',
  );
});

test.each([
  ['an option that isn’t there', 'word_match_1', 'Q'],
  ['a list for a choice', 'word_match_1', ['A']],
  ['a piece used twice', 'letter_spelling_1', ['A', 'A', 'B']],
  ['a piece missing', 'letter_spelling_1', ['A', 'B']],
  ['half a story', 'original_typing_001', { durationMs: 5, sentences: { page_001_sentence_001: 'Mia' } }],
  ['nothing', 'word_match_1', undefined],
])('%s is no answer', async (_, exerciseId, answer) => {
  // These are refused while the answer is read, before anything is judged or kept. A wrong answer,
  // in contrast, gets status 200 and is kept.
  expect((await submit(exerciseId, answer)).status).toBe(400);
  expect((await ask(`${book}/exercise-attempts`)).body.data.content.attempts).toEqual([]);
});

test('a typed story is judged sentence by sentence, whatever quotation marks and spaces the keyboard has', async () => {
  const { exercise } = (await ask(`/api/v2/fennostradas/${bookKey}/learning`)).body.data.content.original_typing;
  // Types the whole story with the same change made to each sentence. All ids are there, so the
  // answer is complete whatever the texts say.
  const typed = (change: (text: string) => string) => ({
    durationMs: 61_000,
    sentences: Object.fromEntries(
      exercise.sentences.map(({ sentence_id, text_en }: Record<string, string>) => [sentence_id, change(text_en ?? '')]),
    ),
  });
  const close = await content(
    submit(
      'original_typing_001',
      typed((text) => text.replace('hill.', 'hill')),
    ),
  );
  // The missing full stop makes a sentence wrong. One point of three means that two sentences
  // contain "hill." and only the third was left unchanged.
  expect(close).toMatchObject({ correct: false, score: 1, maxScore: 3, durationMs: 61_000, moduleBadge: null });
  expect(close.sentenceResults[0]).toEqual({
    sentenceId: 'page_001_sentence_001',
    correct: false,
    expected: 'Mia runs up the hill.',
  });
  // Doubled spaces inside and extra ones around a sentence don't count as mistakes.
  const whole = await content(
    submit(
      'original_typing_001',
      typed((text) => `  ${text.replaceAll(' ', '  ')} `),
    ),
  );
  // The badge comes with this single right answer, so the story is the only exercise of its
  // module.
  expect(whole).toMatchObject({ correct: true, score: 3, moduleBadge: { moduleCode: 'ORIGINAL_TYPING', newlyAwarded: true } });
});

test('a child who passes all exercises of a kind earns its badge once, and in the end all that the statistics count', async () => {
  const document = (await ask(`/api/v2/fennostradas/${bookKey}/learning`)).body.data.content;
  const { word_practice, word_cross, practice_sections } = document;
  // Gathers the exercises from the three places of the document where they lie. They differ in
  // shape: some have options, others tiles, and only some have slots.
  const sections = [...Object.values(word_practice.sections), word_cross, ...Object.values(practice_sections)] as {
    exercises: {
      exercise_id: string;
      type: string;
      options: { id: string }[];
      tiles: { id: string }[];
      slot_prefixes?: string[];
    }[];
  }[];
  const awards: { moduleCode: string; bookAwardedCount: number; bookTotalCount: number }[] = [];
  const answer = async (exerciseId: string, given: unknown) => {
    const judged = await content(submit(exerciseId, given));
    // Later answers to the same module report its badge too, but no longer as new, so each award
    // is noted once.
    if (judged.moduleBadge?.newlyAwarded) awards.push(judged.moduleBadge);
    return judged;
  };

  // Nothing has been answered yet, so both must still be closed. Further down, the same two are
  // asked for again and open.
  expect((await ask(`${book}/reading-comprehension/review`)).body.errorCode).toBe('EXERCISES_UNANSWERED');
  expect((await ask(`${book}/listening-materials/listening_scene_1/transcript`)).status).toBe(409);
  for (const { exercise_id: id, type, options, tiles, slot_prefixes } of sections.flatMap(({ exercises }) => exercises)) {
    const names = (options ?? tiles).map((option) => option.id);
    const isChoice = ['word_match', 'story_gap', 'single_choice', 'fill_blank'].includes(type);
    // The first answer only has to be valid, since the reply gives the correct one for the second
    // try. Tiles can outnumber the slots, so no more are taken than there are slots; without slots
    // all tiles are used.
    const { correctAnswer } = await answer(id, isChoice ? names[0] : names.slice(0, slot_prefixes?.length ?? names.length));
    // The id is passed along so that a failure tells which exercise it was.
    expect((await answer(id, correctAnswer)).correct, id).toBe(true);
  }
  const sentences = document.original_typing.exercise.sentences as { sentence_id: string; text_en: string }[];
  const typed = Object.fromEntries(sentences.map(({ sentence_id, text_en }) => [sentence_id, text_en]));
  // The story isn't among the sections above and is answered by itself. A time of null is
  // accepted.
  await answer('original_typing_001', { durationMs: null, sentences: typed });

  const codes = countedModules.map(({ code }) => code);
  // Sorted on both sides, because badges are earned in the order of the exercises and not in that
  // of the modules.
  expect(awards.map(({ moduleCode }) => moduleCode).toSorted()).toEqual(codes.toSorted());
  // Each award counts itself: with four modules the pairs would be 1 of 4, 2 of 4, 3 of 4 and 4 of
  // 4.
  expect(awards.map(({ bookAwardedCount, bookTotalCount }) => [bookAwardedCount, bookTotalCount])).toEqual(
    countedModules.map((_, index) => [index + 1, countedModules.length]),
  );
  const { moduleBadges } = (await ask(`${book}/exercise-attempts`)).body.data.content;
  // Wrong first tries don't matter: an exercise is passed once any attempt was right.
  for (const badge of moduleBadges)
    expect(badge).toMatchObject({ awarded: true, passedExerciseCount: badge.requiredExerciseCount });
  expect((await service.ask('/api/v1/learning/books', { token })).body.data).toMatchObject([
    { bookKey, badgeCount: countedModules.length },
  ]);

  const review = (await ask(`${book}/reading-comprehension/review`, 'zh-Hans')).body.data.content;
  expect(review.sentences).toHaveLength(3);
  expect(review.evidenceByExercise.reading_comprehension_1).toEqual(['page_001_sentence_001']);
  const { utterances } = (await ask(`${book}/listening-materials/listening_scene_1/transcript`)).body.data.content;
  expect(utterances.map(({ speaker }: { speaker: string }) => speaker)).toEqual(['narrator', 'speaker_a', 'speaker_b']);
});

test('a badge stands on the book that it was earned in, and on no other', async () => {
  service = testService({ booksFolder: 'backend/books' });
  // The token from the setup belongs to the service that was just replaced, so the child signs in
  // anew.
  ({ token } = await service.signIn());
  const [first, second] = (await service.ask('/api/v2/fennostradas?contentLocale=en', { token })).body.data;
  for (const { bookKey: key, revisionId: revision } of [first, second]) {
    const learning = (await service.ask(`/api/v2/fennostradas/${key}/learning?contentLocale=en`, { token })).body.data.content;
    const story: { sentence_id: string; text_en: string }[] = learning.original_typing.exercise.sentences;
    // The first book is typed as it stands, the second with "no" for every sentence. Both answers
    // are complete, but only one passes.
    const sentences = Object.fromEntries(
      story.map(({ sentence_id, text_en }) => [sentence_id, key === first.bookKey ? text_en : 'no']),
    );
    // Every book has an exercise with this id, so a badge kept without its book would show up on
    // both.
    const path = `/api/v2/learning/books/${key}/exercises/original_typing_001/attempts?contentLocale=en`;
    const answer = { durationMs: null, sentences };
    await service.ask(path, { token, body: { revisionId: revision, idempotencyKey: `attempt:${++keys}`, answer } });
  }
  const learned: { bookKey: string; badgeCount: number }[] = (await service.ask('/api/v1/learning/books', { token })).body.data;
  const badges = Object.fromEntries(learned.map(({ bookKey: key, badgeCount }) => [key, badgeCount]));
  expect(badges).toEqual({ [first.bookKey]: 1, [second.bookKey]: 0 });
});

test('the translation of a long story opens with the questions about one of its passages', async () => {
  service = testService({ booksFolder: 'backend/books' });
  ({ token } = await service.signIn());
  const long = '/api/v2/learning/books/a-ticket-to-the-snow';
  // `ask` adds this revision to its requests, so it has to be that of the long story from here on.
  ({ revisionId } = (await service.ask('/api/v1/learning/books/a-ticket-to-the-snow/wordbook-state', { token })).body.data);
  const review = async () => (await ask(`${long}/reading-comprehension/review`)).status;
  // Several questions, but no passage with all of its own answered yet. Question 8 then completes
  // one. Whether "A" is right plays no part.
  for (const question of [2, 5, 6, 7]) {
    const path = `${long}/exercises/reading_comprehension_${question}/attempts?contentLocale=en`;
    await service.ask(path, { token, body: { revisionId, idempotencyKey: `attempt:${++keys}`, answer: 'A' } });
  }
  expect(await review()).toBe(409);
  const path = `${long}/exercises/reading_comprehension_8/attempts?contentLocale=en`;
  await service.ask(path, { token, body: { revisionId, idempotencyKey: `attempt:${++keys}`, answer: 'A' } });
  expect(await review()).toBe(200);
});
