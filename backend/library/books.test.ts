import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { testService } from '../test-service';
import type { BookSource } from './book-source';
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

/** A service with the book of the tests, into which its author has just written this. */
async function halfWritten(change: (book: BookSource) => object) {
  const booksFolder = mkdtempSync(join(tmpdir(), 'books-'));
  onTestFinished(() => rmSync(booksFolder, { recursive: true }));
  cpSync('backend/fixtures/books', booksFolder, { recursive: true });
  const path = join(booksFolder, 'the-red-kite/book.json');
  writeFileSync(path, JSON.stringify(change(JSON.parse(readFileSync(path, 'utf8')))));
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const { ask, signIn } = testService({ booksFolder });
  const { token } = await signIn();
  const learning = await ask('/api/v2/fennostradas/the-red-kite/learning?contentLocale=en', { token });
  return { told: String(told.mock.calls), status: learning.status, practice: learning.body.data?.content.practice_sections };
}

test.each<[string, (book: BookSource) => object, RegExp]>([
  ['without its pages', ({ pages: _, ...book }) => book, /red-kite is left out: book.json.pages must be a list/],
  [
    'with a sentence that isn’t explained',
    ({ pages, ...book }) => ({ ...book, pages: [{ sentences: [{ text: 'Mia runs.' }] }, ...pages.slice(1)] }),
    /left out: book.json.pages\[0\].sentences\[0\].explained must be an object/,
  ],
])('a book %s is left out, and its author reads why', async (_, change, reason) => {
  const { told, status } = await halfWritten(change);
  expect(told).toMatch(reason);
  expect(status).toBe(404);
});

test('a page without words belongs to its story', async () => {
  const { practice } = await halfWritten(({ pages, ...book }) => ({
    ...book,
    pages: [{ sentences: pages.flatMap(({ sentences }) => sentences) }, { sentences: [] }],
  }));
  expect(practice.reading_comprehension.paragraphs).toHaveLength(1);
});

test('what an exercise lacks closes no other part of its book, and its author reads what it is', async () => {
  const short = await halfWritten(({ questions: [first, ...others], scenes: _, ...book }) => ({
    ...book,
    questions: [{ ...first, wrong: first?.wrong.slice(1) }, ...others],
  }));
  expect(short.told).toMatch(/question 1: 2 wrong answers instead of 3.*scenes: there are 0/);
  expect(short.status).toBe(200);
  expect(short.practice.reading_comprehension).toBeUndefined();
  expect(short.practice.grammar_practice.exercises).not.toEqual([]);
  expect(short.practice.listening_practice.exercises.map((exercise: Json) => exercise.category)).not.toContain(
    'scene_comprehension',
  );
});
