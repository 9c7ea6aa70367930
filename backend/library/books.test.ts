import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { testService } from '../test-service';
import { locales } from './library';

type Json = Record<string, unknown>;

function* keysOf(part: unknown): Generator<string> {
  if (typeof part !== 'object' || part === null) return;
  for (const [key, value] of Object.entries(part)) {
    if (!Array.isArray(part)) yield key;
    yield* keysOf(value);
  }
}

test('all answers about a book agree, in every language that it has', async () => {
  for (const booksFolder of ['backend/fixtures/books', 'backend/books']) {
    const { ask, signIn } = testService({ booksFolder });
    const { token } = await signIn();
    for (const locale of locales) {
      const query = `?contentLocale=${locale}`;
      for (const entry of (await ask(`/api/v2/fennostradas${query}`, { token })).body.data) {
        const { bookKey, revisionId, revisionNumber, contentSha256, availableContentLocales } = entry;
        const contents = { bookKey, revisionId, contentSha256, availableContentLocales };
        const history = `/api/v2/learning/books/${bookKey}/exercise-attempts${query}&revisionId=${revisionId}`;
        const [reader, learning, attempts] = await Promise.all(
          [`/api/v2/fennostradas/${bookKey}/reader${query}`, `/api/v2/fennostradas/${bookKey}/learning${query}`, history].map(
            (path) => ask(path, { token }),
          ),
        );
        for (const answer of [reader, learning, attempts]) {
          if (!availableContentLocales.includes(locale)) {
            expect(answer?.body).toMatchObject({
              code: 409,
              errorCode: 'FENNOSTRADA_CONTENT_LOCALE_UNAVAILABLE',
              data: { ...contents, requestedContentLocale: locale },
            });
            continue;
          }
          const own = {
            ...contents,
            projectionVersion: 2,
            revisionNumber,
            requestedContentLocale: locale,
            resolvedContentLocale: locale,
          };
          expect(answer?.body.data).toMatchObject(own);
          const forbidden = [...keysOf(answer?.body.data.content)].filter((key) =>
            /Zh$|_zh$|^(answer|transcript|utterances)$/.test(key),
          );
          expect(forbidden).toEqual([]);
        }
        const wordbook = (await ask(`/api/v1/learning/books/${bookKey}/wordbook-state`, { token })).body.data;
        expect(wordbook).toMatchObject({ bookKey, revisionId });
        if (learning?.status !== 200) continue;
        const vocabulary = learning.body.data.content.learning_sections.vocabulary.items.map((item: Json) => item.learning_id);
        expect(wordbook.words.map((word: Json) => word.sourceRefId)).toEqual(vocabulary);
      }
    }
  }
});

test('a reader page has its picture, its recording and short meanings in the language asked for', async () => {
  const { ask, signIn } = testService();
  const { token } = await signIn();
  const { content } = (await ask('/api/v2/fennostradas/the-red-kite/reader?contentLocale=en', { token })).body.data;
  expect(content.pages[0]).toEqual({
    pageNumber: 1,
    imagePath: 'assets/images/page-01.webp',
    imageWidth: 160,
    imageHeight: 120,
    audioPath: 'assets/audio/page-01.mp3',
    timeline: { sentences: [{ sentence_id: 'page_001_sentence_001', start_seconds: 0.2, end_seconds: 1.6 }] },
    sentences: [
      {
        sentenceId: 'page_001_sentence_001',
        displayTextEn: 'Mia runs up the hill.',
        translation: 'She goes fast, and she goes high.',
        annotations: [
          {
            type: 'WORD',
            startReaderWordId: 'page_001_sentence_001_word_002',
            endReaderWordId: 'page_001_sentence_001_word_002',
            gloss: 'goes fast',
          },
          {
            type: 'PHRASE',
            startReaderWordId: 'page_001_sentence_001_word_004',
            endReaderWordId: 'page_001_sentence_001_word_005',
            gloss: 'high land',
          },
        ],
      },
    ],
  });
});

test('a book without questions and scenes opens without their exercises, and its author reads why', async () => {
  const booksFolder = mkdtempSync(join(tmpdir(), 'books-'));
  onTestFinished(() => rmSync(booksFolder, { recursive: true }));
  cpSync('backend/fixtures/books', booksFolder, { recursive: true });
  const written = join(booksFolder, 'the-red-kite/book.json');
  const { questions: _, scenes: __, ...rest } = JSON.parse(readFileSync(written, 'utf8'));
  writeFileSync(written, JSON.stringify(rest));
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const { ask, signIn } = testService({ booksFolder });
  expect(told.mock.calls.join()).toContain('questions, scenes');
  const { token } = await signIn();
  const { status, body } = await ask('/api/v2/fennostradas/the-red-kite/learning?contentLocale=en', { token });
  expect(status).toBe(200);
  const { reading_comprehension: reading, listening_practice: listening } = body.data.content.practice_sections;
  expect(reading).toBeUndefined();
  expect(listening.exercises.map((exercise: Json) => exercise.category)).not.toContain('scene_comprehension');
});
