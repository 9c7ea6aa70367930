/*
 * Answers two signed-in requests, one for a page of the wordbook and one for a single word with
 * its sentences. Both join a word's state with its dictionary entry and its sources in `keptWord`,
 * then turn the result into JSON with `wordDocument`. The list is filtered, sorted and cut into
 * pages anew on each request, so the cursor carries all that is needed to go on. The order that
 * `sourcesByWord` gives the sources matters further down, where the first one with a study item or
 * a sentence decides what is shown.
 */
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { recordingOf } from '../library/asset-names';
import { displayText } from '../library/book-documents';
import type { Explained } from '../library/book-source';
import { contentLocaleOf } from '../library/books';
import type { Locale } from '../library/library';
import { highlight, type Segment } from '../library/story';
import { answer, notFound } from '../server/answers';
import { oneOf, textLike } from '../server/checks';
import { lastLearnedOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { plainly } from './dictionary';
import { bookSoundAddress, recordingAddress } from './dictionary-answers';
import type { Entry } from './entry';
import { type KeptSource, sourcesOf, stateOf, type WordState, wordsOf } from './kept-words';
import { meantHere, type Place, termsOf } from './meant-here';
import { sourceOfItem, sourceWithoutBook } from './word-sources';

type Json = Readonly<Record<string, unknown>>;

/**
 * `entry` is undefined when the dictionary has no such key. `sources` holds at least one element,
 * because `keptWord` fills an empty list.
 */
interface KeptWord {
  readonly state: WordState;
  readonly word: string;
  readonly entry: Entry | undefined;
  readonly sources: readonly KeptSource[];
}

/**
 * What a dictionary sense and a study item have in common, so that `sensesOf` can return either.
 */
interface ShownSense {
  readonly partOfSpeech: string;
  readonly meaning: Partial<Explained>;
}

/**
 * Whole numbers from 1 to 100 as text: "0", "07" and "101" don't match. `Number` in the route
 * therefore gets digits only.
 */
const limit = textLike(/^([1-9]\d?|100)$/);
const sort = oneOf('RECENT', 'ALPHABETICAL');

/** The wordbook as a list to look through, and each word with the sentences that it comes from. */
export function wordList(backend: Backend): Hono {
  const { sessions } = backend;
  return new Hono()
    .get('/api/v2/learning/wordbook', sessions.signedIn, (c) => {
      const locale = contentLocaleOf(c);
      const asked = {
        query: c.req.query('query') ?? '',
        sort: sort(c.req.query('sort') ?? 'RECENT', 'sort'),
        cursor: c.req.query('cursor'),
        limit: Number(limit(c.req.query('limit') ?? '30', 'limit')),
      };
      // Filtered before the page is cut, so `totalCount` and `sourceBookCount` speak of all
      // matches and not just of those on the page.
      const words = keptWords(backend, c.var.user).filter((word) => matches(backend, word, asked.query));
      const positionOf = ({ word, state }: KeptWord): string => (asked.sort === 'RECENT' ? addedAt(state) : word.toLowerCase());
      const order = asked.sort === 'RECENT' ? -1 : 1;
      // `order` turns only the first part around. Equal places fall back to the ascending
      // `wordKey`, so two words added at the same instant still have a fixed order and a cursor
      // points between them without doubt.
      const compare = (a: readonly [string, string], b: readonly [string, string]): number =>
        order * compareTexts(a[0], b[0]) || compareTexts(a[1], b[1]);
      const placed = words.map((word) => ({ word, place: [positionOf(word), word.state.wordKey] as const }));
      placed.sort((a, b) => compare(a.place, b.place));
      // A place in the order, not a number: words that are added or removed meanwhile shift nothing.
      const after = asked.cursor === undefined ? undefined : readCursor(asked.cursor);
      // Looks for the first word strictly behind the cursor, so the word that the cursor was made
      // from may be gone by now. The result is -1 when nothing follows, and the next line must
      // catch that: `slice(-1, 29)` could send the last word again. A cursor holds no sort and
      // fits only the one it was made with.
      const from = after ? placed.findIndex(({ place }) => compare(place, after) > 0) : 0;
      const page = from < 0 ? [] : placed.slice(from, from + asked.limit);
      // Undefined on an empty page, which then has no next cursor. `slice` keeps the same objects,
      // so comparing with `placed.at(-1)` by identity tells whether the end is reached.
      const last = page.at(-1);
      return answer(c, {
        projectionVersion: 2,
        requestedContentLocale: locale,
        items: page.map(({ word }) => wordDocument(backend, c, locale, word)),
        nextCursor: last && last !== placed.at(-1) ? Buffer.from(JSON.stringify(last.place)).toString('base64url') : null,
        totalCount: words.length,
        sourceBookCount: countBooks(words.flatMap(({ sources }) => sources)),
      });
    })
    .get('/api/v2/learning/wordbook/words/:wordKey', sessions.signedIn, (c) => {
      const locale = contentLocaleOf(c);
      const { user } = c.var;
      const state = stateOf(user, c.req.param('wordKey'));
      // A word that was just removed is sent, too: its page may still be open on another device.
      if (state.version === 0) throw notFound();
      const kept = keptWord(backend, state, sourcesByWord(backend, user).get(state.wordKey));
      return answer(c, {
        projectionVersion: 2,
        requestedContentLocale: locale,
        entry: { ...wordDocument(backend, c, locale, kept), sourceType: kept.sources[0]?.sourceType },
        sourceBooks: kept.sources.map((source) => sourceDocument(backend, c, locale, source)),
      });
    });
}

/**
 * Compares code units and not by the rules of a language, so the order doesn't depend on the
 * server's locale and a cursor keeps its place.
 */
const compareTexts = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);
/**
 * Always UTC in one format, because the list sorts these as text: 10:00+02:00 becomes 08:00Z.
 * Without either time the word counts as added at the epoch and comes last under RECENT.
 */
const addedAt = (state: WordState): string => new Date(state.addedAt ?? state.clientUpdatedAt ?? 0).toISOString();

/**
 * Undoes the encoding of `nextCursor`. Broken JSON and values such as null throw inside the `try`,
 * while a list such as [1, 2] fails the type check; both end as "not found".
 */
function readCursor(cursor: string): readonly [string, string] {
  try {
    const [place, wordKey] = JSON.parse(Buffer.from(cursor, 'base64url').toString()) as readonly unknown[];
    if (typeof place === 'string' && typeof wordKey === 'string') return [place, wordKey];
  } catch {
    // Refused below.
  }
  throw notFound();
}

/**
 * A null `bookKey` becomes an empty list, which `flatMap` drops. Sources with the keys a, a and
 * null count as one book.
 */
const countBooks = (sources: readonly KeptSource[]): number => new Set(sources.flatMap(({ bookKey }) => bookKey ?? [])).size;

/**
 * Removed words stay in `wordsOf` with `inWordbook` false, hence the filter. The sources are
 * gathered once for all words, as this walks through every book the child has learned from.
 */
function keptWords(backend: Backend, user: User): readonly KeptWord[] {
  const sources = sourcesByWord(backend, user);
  return [...wordsOf(user).values()]
    .filter(({ inWordbook }) => inWordbook)
    .map((state) => keptWord(backend, state, sources.get(state.wordKey)));
}

/** The places that words were kept from, then the other books of this child that teach them. */
function sourcesByWord({ library }: Backend, user: User): ReadonlyMap<string, readonly KeptSource[]> {
  // The lists are made here, so the `push` calls below don't touch what is stored for the user.
  const sources = new Map<string, KeptSource[]>();
  for (const source of sourcesOf(user).values()) {
    const others = sources.get(source.wordKey);
    if (others) others.push(source);
    else sources.set(source.wordKey, [source]);
  }
  for (const bookKey of lastLearnedOf(user).keys()) {
    const book = library.find(bookKey);
    for (const item of book?.studyItems ?? []) {
      // Books only add to words that already have a kept source; for any other word this is
      // undefined and the item is skipped.
      const others = item.section === 'word' ? sources.get(item.wordKey) : undefined;
      // Adds a book once per word at most. If a word was kept from book A and book B teaches it
      // twice, the first item adds B and the second finds it there. A sentence kept from A is not
      // joined by A's own study item.
      if (book && item.section === 'word' && others?.every((source) => source.bookKey !== bookKey)) {
        others.push(sourceOfItem(book, item));
      }
    }
  }
  return sources;
}

/**
 * The default covers words for which `sourcesByWord` has no list.
 */
function keptWord({ dictionary }: Backend, state: WordState, sources: readonly KeptSource[] = []): KeptWord {
  const entry = dictionary.get(state.wordKey);
  // Without an entry the spelling comes from the first study item, and at last the key itself is
  // shown.
  const word = entry?.word ?? sources.find(({ item }) => item)?.item?.word ?? state.wordKey;
  return { state, word, entry, sources: sources.length > 0 ? sources : [sourceWithoutBook(state.wordKey)] };
}

/** What a word means in Chinese and Japanese, also in kanji that the entry doesn't show. */
function meaningsOf({ dictionary }: Backend, { entry, sources }: KeptWord): readonly string[] {
  const meanings = [
    ...(entry?.senses ?? []).map(({ meaning }) => meaning),
    ...sources.flatMap(({ item }) => item?.meaning ?? []),
  ];
  return [...meanings.flatMap((meaning) => Object.values(meaning)), ...(entry ? dictionary.kanjiOf(entry) : [])];
}

/**
 * English is searched first: anywhere in the word itself, but only from the start of its other
 * forms. With a form "went", typing "wen" finds "go", while "ent" doesn't. Meanings are compared
 * after `comparable` has treated both sides alike.
 */
function matches(backend: Backend, kept: KeptWord, query: string): boolean {
  const typed = plainly(query);
  const forms = [...(kept.entry?.forms.keys() ?? [])];
  if (kept.word.toLowerCase().includes(typed) || forms.some((form) => form.startsWith(typed))) return true;
  const { dictionary } = backend;
  const wanted = dictionary.comparable(query);
  return meaningsOf(backend, kept).some((text) => dictionary.comparable(text).includes(wanted));
}

/** For a device that searches by itself, out of reach of the service. */
function foundBy({ dictionary }: Backend, { entry }: KeptWord): string | null {
  if (!entry) return null;
  // Chinese meanings are split into terms and each goes through `traditional`, which may give
  // several; the Japanese meaning goes in whole.
  const terms = entry.senses.flatMap(({ meaning }) => [
    ...termsOf(meaning['zh-Hans']).flatMap((term) => dictionary.traditional(term)),
    meaning.ja,
  ]);
  return [...entry.forms.keys(), ...terms, ...dictionary.kanjiOf(entry)].join(' ');
}

/** The sense of the sentence from which the word was kept comes first. */
function sensesOf({ dictionary }: Backend, { state, entry, sources }: KeptWord): readonly ShownSense[] {
  // Stands in for the senses only when the dictionary has no entry; with neither, the list is
  // empty.
  const item = sources.find((source) => source.item)?.item;
  if (!entry) return item ? [item] : [];
  const place = sources.find(({ sentence }) => sentence)?.sentence?.place;
  if (!place) return entry.senses;
  // Reads the whole word from `start` on, with the same pattern that `Sentence` uses for its
  // tokens: in "The ice-cream melts" with start 4 this gives "ice-cream".
  const meant = meantHere(dictionary, place.sentence.slice(place.start).match(/^[A-Za-z]+(?:['’-][A-Za-z]+)*/)?.[0] ?? '', place);
  // The tapped form may belong to another entry, as "saw" does to "see". Its senses would then
  // describe a different word, so the entry's own order is kept.
  return meant && meant.entry === dictionary.get(state.wordKey) ? meant.senses : entry.senses;
}

function wordDocument(backend: Backend, c: Context, locale: Locale, kept: KeptWord): Json {
  const { state, word, entry, sources } = kept;
  // The first sense also supplies `partOfSpeechKey` and `meaning` of the whole word, so these
  // agree with the first definition.
  const senses = sensesOf(backend, kept);
  const item = sources.find((source) => source.item)?.item;
  return {
    wordKey: state.wordKey,
    word,
    phoneticUk: item?.phonetic ?? (entry && backend.dictionary.soundsOf(entry)?.british) ?? null,
    pronunciationAudioUrl: entry ? recordingAddress(backend, c, entry) : null,
    partOfSpeechKey: senses[0]?.partOfSpeech ?? null,
    meaning: displayText(senses[0]?.meaning ?? {}, locale),
    definitions: senses.map(({ meaning, partOfSpeech }, index) => ({
      meaning: displayText(meaning, locale),
      partOfSpeechKey: partOfSpeech,
      senseOrder: index + 1,
    })),
    foundBy: foundBy(backend, kept),
    addedAt: addedAt(state),
    clientUpdatedAt: state.clientUpdatedAt,
    version: state.version,
    sourceBookCount: countBooks(sources),
    sourceBooks: sources.map(({ bookKey, title, revisionId, sourceRefId, sourceType, formInStory }) => ({
      bookKey,
      title,
      revisionId,
      sourceRefId,
      sourceType,
      formInStory,
    })),
  };
}

/**
 * Sentence and example are independent and either may be missing; their fields are then null or
 * empty lists, but still present.
 */
function sourceDocument(backend: Backend, c: Context, locale: Locale, source: KeptSource): Json {
  const { sentence, example } = source;
  const sound = soundOf(backend, c, source, sentence?.place.sentence);
  return {
    sourceType: source.sourceType,
    bookKey: source.bookKey,
    title: source.title,
    revisionId: source.revisionId,
    sourceRefId: source.sourceRefId,
    formInStory: source.formInStory,
    contentSha256: source.contentSha256,
    sourceSentenceEn: sentence?.place.sentence ?? null,
    sourceSentenceEnSegments: sentence ? segmentsAt(sentence.place, sentence.shown.length) : [],
    sourceTranslation: displayText(sentence?.explained ?? {}, locale),
    sourceSentenceAudioUrl: sound?.url ?? null,
    sourceSentenceAudioStartSeconds: sound?.start ?? null,
    sourceSentenceAudioEndSeconds: sound?.end ?? null,
    exampleEn: example?.text ?? null,
    exampleEnSegments: example ? highlight(example.text, example.shown) : [],
    exampleTranslation: displayText(example?.explained ?? {}, locale),
    exampleAudioUrl: soundOf(backend, c, source, example?.text)?.url ?? null,
  };
}

/** The very word that was tapped stands out, also when the sentence has it twice. */
const segmentsAt = ({ sentence, start }: Place, length: number): readonly Segment[] =>
  [
    { text: sentence.slice(0, start), highlighted: false },
    { text: sentence.slice(start, start + length), highlighted: true },
    { text: sentence.slice(start + length), highlighted: false },
  ].filter(({ text }) => text !== '');

/** The recording of a text in the book as it is today: its own, or its part of the page's. */
function soundOf(
  backend: Backend,
  c: Context,
  { bookKey }: KeptSource,
  spoken: string | undefined,
): { readonly url: string; readonly start?: number; readonly end?: number } | undefined {
  // Undefined for a source without a book and for a book that the library no longer has.
  const book = bookKey === null ? undefined : backend.library.find(bookKey);
  if (!book || spoken === undefined) return undefined;
  // Clips are found by the exact text, so a sentence whose wording has changed since it was kept
  // finds none.
  const clip = `assets/audio/${book.recordings?.clips[spoken] ?? ''}`;
  // A clip of its own has no `start` and `end`: it is played from beginning to end.
  if (book.assets.has(clip)) return { url: bookSoundAddress(backend, c, book.key, clip) };
  const sentence = book.story.find(({ text }) => text === spoken);
  const page = recordingOf(sentence?.pageNumber ?? 0);
  // The page's recording is of use only with the sentence's times, which say which part to play.
  // This check also covers a text that isn't in the story, for which page 0 was asked above.
  return sentence?.time && book.assets.has(page)
    ? { url: bookSoundAddress(backend, c, book.key, page), ...sentence.time }
    : undefined;
}
