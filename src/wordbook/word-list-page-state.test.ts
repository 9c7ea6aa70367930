/*
 * Runs the list state, the store and the service together against a small wordbook service in
 * memory, and checks what a user would see after words are kept, removed, searched or lost from
 * reach. The setup answers in pages of two words, so each test can look at a list that is only
 * partly read. Time is faked, because the merge decides by comparing times whether the service
 * already knew of a change. The last test checks the details of a word and which answers are
 * refused.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BookContentService } from '../books/book-content-service';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { capabilities } from '../books/test-capabilities';
import { testCore } from '../foundation/test-core';
import { WordbookStore } from '../words/wordbook-store';
import { mergeWordListPage, savedWords } from './shown-words';
import { WordListPageState } from './word-list-page-state';
import { soundOfSentence } from './word-sounds';
import { WordbookService } from './wordbook-service';

const shown = (text: string) => ({
  status: 'AVAILABLE',
  text,
  resolvedContentLocale: 'zh-Hans',
  availableContentLocales: ['zh-Hans'],
});
/**
 * The counterpart of shown: a text that doesn't exist in the language still comes as an object
 * with a status, not as null.
 */
const missing = { status: 'UNAVAILABLE', text: null, resolvedContentLocale: null, availableContentLocales: [] };

/** Kept one minute after the other, the first in the list last. */
const keptWords = Object.entries({ apple: '苹果', bear: '熊', cat: '猫', dog: '狗' }).map(([word, meaning], minute) => ({
  wordKey: word,
  word,
  phoneticUk: null,
  pronunciationAudioUrl: null,
  partOfSpeechKey: 'noun',
  meaning: shown(meaning),
  definitions: [
    { meaning: shown(meaning), partOfSpeechKey: 'noun', senseOrder: 1 },
    { meaning: missing, partOfSpeechKey: 'verb', senseOrder: 2 },
  ],
  foundBy: `${word}s`,
  addedAt: `2026-03-01T08:0${minute}:00Z`,
  clientUpdatedAt: `2026-03-01T08:0${minute}:00Z`,
  version: 1,
  sourceBookCount: 1,
  sourceBooks: [{ bookKey: 'panda', title: 'Panda', revisionId: 3, sourceRefId: `item-${word}`, sourceType: 'LEARNING_ITEM' }],
}));

/**
 * The segments put together give the sentence exactly, with only the word itself highlighted. The
 * times are in seconds here and come out in milliseconds.
 */
const context = {
  sourceType: 'READER_WORD',
  bookKey: 'panda',
  title: 'Panda',
  revisionId: 3,
  sourceRefId: 'w1',
  contentSha256: 'a'.repeat(64),
  sourceSentenceEn: 'A cat sat.',
  sourceSentenceEnSegments: [
    { text: 'A ', highlighted: false },
    { text: 'cat', highlighted: true },
    { text: ' sat.', highlighted: false },
  ],
  sourceTranslation: shown('一只猫坐着。'),
  sourceSentenceAudioUrl: 'https://media.test/page-1.mp3',
  sourceSentenceAudioStartSeconds: 1.25,
  sourceSentenceAudioEndSeconds: 2,
  exampleEn: null,
  exampleTranslation: missing,
};

async function setUp() {
  // The handlers read this object at each request, so a test can go offline, change the kept words
  // or spoil the details halfway through.
  const service = { online: true, detail: {} as object, kept: keptWords };
  const answer = (content: object) => ({ projectionVersion: 2, requestedContentLocale: 'zh-Hans', ...content });
  const device = testCore({
    'GET /api/v2/fennostradas/capabilities': () => capabilities,
    'GET /api/v2/learning/wordbook': ({ query }) => {
      if (!service.online) throw new Error('offline');
      const found = service.kept.filter(({ word }) => word.includes(query.get('query') ?? ''));
      // The words are stored oldest first and also in alphabetical order, so one array serves both
      // sorts: reversed for RECENT, as it is for ALPHABETICAL.
      const words = query.get('sort') === 'RECENT' ? found.toReversed() : found;
      const from = Number(query.get('cursor') ?? 0);
      // The cursor is the index of the next word. With four words, 0 gives "2", and 2 gives null
      // because 4 < 4 is false, which ends the list.
      const nextCursor = from + 2 < words.length ? String(from + 2) : null;
      return answer({ items: words.slice(from, from + 2), nextCursor, totalCount: words.length, sourceBookCount: 1 });
    },
    // So that changes wait on the device.
    'POST /api/v1/learning/wordbook/sync': () => Promise.reject(new Error('offline')),
    'GET /api/v2/learning/wordbook/words/cat': () =>
      answer({ entry: { ...keptWords[2], sourceType: 'READER_WORD' }, sourceBooks: [context], ...service.detail }),
  });
  const preference = new ContentLocalePreference(device.platform.loadPreferences, () => 'zh');
  await preference.loadTeachingLanguage();
  const store = new WordbookStore(device.core);
  const words = new WordbookService(new BookContentService(device.core, preference), (address) => address);
  const list = new WordListPageState(words, store, device.core.serviceTime);
  // Merges as the page does, but without its fallback to saved words, so it shows nothing until a
  // first answer is there.
  const seen = () => {
    const { content } = list.words.state.get();
    const merged = content && mergeWordListPage(content, list.question.get(), store.wordbook.get(), 'zh-Hans');
    return merged && { ...merged, words: merged.words.map(({ word }) => word) };
  };
  const card = (word: string) => {
    const found = list.words.state.get().content?.items.find(({ wordKey }) => wordKey === word);
    if (!found) throw new Error(`${word} isn't there`);
    return found;
  };
  /** Keeps another word a second later. */
  const add = async (word: string) => {
    // The later time puts the word after the moment at which the list was read, so it counts as
    // not yet known to the service.
    vi.advanceTimersByTime(1_000);
    const [like] = list.words.state.get().content?.items ?? [];
    if (!like) throw new Error('no word is there');
    // Gives the store a state for the word, not kept and of version 0, before the capture below
    // asks to keep it.
    await store.hear(Promise.resolve({ wordKey: word, inWordbook: false, clientUpdatedAt: null, version: 0 }), (state) => [
      state,
    ]);
    // Another book than the "panda" of the kept words, so that the number of source books has to
    // rise with an added word.
    const sources = like.sources.map((source) => ({ ...source, bookKey: 'fox' }));
    const kept = { ...like, wordKey: word, word, sources, addedAt: new Date() };
    await store.captureWordToWordbook({ wordKey: word, sourceRefId: word, captureToken: 'x' }, true, kept);
  };
  return { ...device, service, store, words, list, seen, card, add };
}

/**
 * A dictionary source carries no book and revision 0; its sourceRefId is the word itself.
 */
const entry = (word: string) => ({ sourceType: 'DICTIONARY', bookKey: '', revisionId: 0, sourceRefId: word }) as const;

// An hour after the first word was kept and later than all of them, so none looks like a change
// made after the list was read.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-01T09:00:00Z') }));
afterEach(() => void vi.useRealTimers());

test('the list follows what is kept and removed anywhere, and goes on where it stopped', async () => {
  const { store, list, seen, card, add } = await setUp();
  await list.words.load();
  expect(seen()).toEqual({ words: ['dog', 'cat'], totalCount: 4, sourceBookCount: 1 });

  const dog = card('dog');
  await store.setSourceWordInWordbook(dog, entry('dog'), false);
  // The service counted 4 and doesn't know of the removal yet, so one is taken off: 4 + 0 - 1 = 3.
  expect(seen()).toMatchObject({ words: ['cat'], totalCount: 3 });
  await add('owl');
  // The owl is the newest and goes first. One added and one removed leave the count at 4, and the
  // books are now panda and fox.
  expect(seen()).toMatchObject({ words: ['owl', 'cat'], totalCount: 4, sourceBookCount: 2 });
  // Once the removal is undone, the list is as before.
  await store.setSourceWordInWordbook(dog, entry('dog'), true);
  await list.more.load();
  expect(seen()).toMatchObject({ words: ['owl', 'dog', 'cat', 'bear', 'apple'], totalCount: 5 });
});

test('a word that was added while the list was read counts once, also when the list has come to it', async () => {
  const { service, list, seen, add } = await setUp();
  await list.ask({ sort: 'ALPHABETICAL' }, true);
  await add('cow');
  // In the alphabet "cow" comes after "bear", the last word read, and more pages follow. So it
  // isn't shown yet, but is already counted: 4 + 1 = 5.
  expect(seen()).toMatchObject({ words: ['apple', 'bear'], totalCount: 5 });
  const cow = { wordKey: 'cow', word: 'cow', clientUpdatedAt: new Date().toISOString() };
  service.kept = keptWords.flatMap((word) => (word.word === 'cat' ? [word, { ...word, ...cow }] : word));
  vi.advanceTimersByTime(1_000);
  await list.more.load();
  // Now the service lists and counts the cow itself. Being among the listed words, it is no longer
  // added on the device, so the total stays 5 and doesn't become 6.
  expect(seen()).toMatchObject({ words: ['apple', 'bear', 'cat', 'cow'], totalCount: 5 });
});

test('a search shows what is there at once, and then what the service finds', async () => {
  const { list, seen, requests } = await setUp();
  await list.words.load();
  void list.ask({ search: 'd' });
  const asked = list.ask({ search: ' a. ' });
  // Not answered yet: of the loaded "dog" and "cat" only the cat contains an "a".
  expect(seen()?.words).toEqual(['cat']);
  await vi.advanceTimersByTimeAsync(350);
  await asked;
  expect(seen()).toMatchObject({ words: ['cat', 'bear'], totalCount: 3 });
  // The search for "d" was replaced during the pause and never sent, and " a. " went out without
  // its spaces and full stop. The filter drops the first load, which had no search text.
  expect(requests.map(({ query }) => query.get('query')).filter(Boolean)).toEqual(['a']);

  await list.ask({ search: '', sort: 'ALPHABETICAL' }, true);
  expect(seen()?.words).toEqual(['apple', 'bear']);
});

test('without a connection the saved words can be searched, too', async () => {
  const { service, store, list } = await setUp();
  await list.words.load();
  // Both pages are read, so that all four words are saved on the device before the connection
  // goes.
  await list.more.load();
  service.online = false;
  await list.ask({ search: '熊' }, true);
  expect(list.words.state.get().failure).not.toBeNull();
  const saved = (search: string, locale = 'zh-Hans') =>
    savedWords(store.wordbook.get(), { search, sort: 'ALPHABETICAL' }, locale).words.map(({ word }) => word);
  expect(saved('熊。')).toEqual(['bear']);
  // The service has sent other ways in which the word can be found.
  expect(saved('cats')).toEqual(['cat']);
  expect(saved('')).toEqual(['apple', 'bear', 'cat', 'dog']);
  // The saved meanings are in zh-Hans, so for another language there is nothing to show.
  expect(saved('', 'en')).toEqual([]);
});

test('a list that could not be loaded comes when the child comes back to it', async () => {
  const { service, list } = await setUp();
  service.online = false;
  await list.words.load();
  expect(list.words.state.get().failure).not.toBeNull();
  service.online = true;
  // Following starts the load without handing back a promise, hence the waiting below.
  list.follow();
  await vi.waitFor(() => expect(list.words.state.get().failure).toBeNull());
});

test('a word that another device removed does not come back when the connection is lost', async () => {
  const { store, list, card } = await setUp();
  const saved = () =>
    savedWords(store.wordbook.get(), { search: '', sort: 'ALPHABETICAL' }, 'zh-Hans').words.map(({ word }) => word);
  await list.words.load();
  const [first, last] = ['dodo', 'ant'].map((word, minute) => ({
    ...card('dog'),
    wordKey: word,
    word,
    addedAt: new Date(`2026-03-01T0${8 - minute}:02:30Z`),
  }));
  // Both are cards the service doesn't list. By date the dodo (08:02:30) belongs between dog
  // (08:03) and cat (08:02), while the ant (07:02:30) is older than all the others.
  if (first && last) store.cacheListWords([first, last]);
  expect(saved()).toEqual(['ant', 'cat', 'dodo', 'dog']);
  await list.words.load();
  // The first page reaches back to the cat, so a missing dodo must have been removed. The ant
  // might still come on a later page and stays until the list has been read to its end.
  expect(saved()).toEqual(['ant', 'cat', 'dog']);
  await list.more.load();
  expect(saved()).toEqual(['apple', 'bear', 'cat', 'dog']);
});

test('a word comes with its sentences; one that is not what was asked for is refused', async () => {
  const { service, words } = await setUp();
  const detail = await words.fetchWordbookWordDetail('cat');
  // The verb sense has no meaning in this language, so it is left out of the definitions and
  // counted as missing.
  expect(detail).toMatchObject({
    word: { meaning: '猫', definitions: [{ meaning: '猫', partOfSpeech: 'noun' }], missingDefinitionCount: 1 },
    contexts: [
      {
        bookTitle: 'Panda',
        sentence: {
          text: 'A cat sat.',
          segments: [{}, { text: 'cat' }, {}],
          translation: '一只猫坐着。',
          clip: { start: 1250, end: 2000 },
        },
        example: { text: null, translation: null },
      },
    ],
  });
  const sounds = detail.contexts.map((source) => soundOfSentence(detail.word, source, 'sentence', async () => detail));
  expect(sounds).toMatchObject([{ clip: { start: 1250, end: 2000 } }]);
  // Each case replaces one part of a valid answer: another word, no source books in the entry, an
  // unknown type, a hash in capitals, null in place of a status object, and an unknown type of
  // source.
  const cases = [
    { entry: { ...keptWords[0], sourceType: 'READER_WORD' } },
    { entry: { ...keptWords[2], sourceType: 'READER_WORD', sourceBooks: [] } },
    { entry: { ...keptWords[2], sourceType: 'PHRASE' } },
    { sourceBooks: [{ ...context, contentSha256: 'A'.repeat(64) }] },
    { sourceBooks: [{ ...context, sourceTranslation: null }] },
    { sourceBooks: [{ ...context, sourceType: 'PHRASE' }] },
  ];
  for (const wrong of cases) {
    service.detail = wrong;
    await expect(words.fetchWordbookWordDetail('cat')).rejects.toThrow();
  }
});
