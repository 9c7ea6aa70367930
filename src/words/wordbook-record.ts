import { FormatError } from '../base/errors';
import {
  anyObject,
  isJsonObject,
  list,
  looseInteger,
  looseText,
  object,
  parseJson,
  readRecord,
  readUtcTimestamp,
  textIfAny,
  under,
  type JsonObject,
} from '../base/json';
import { normalizeContentLocale } from '../books/content-locale';
import { bookWordbookState } from './word-state';
import { emptyWordbook, mergeServerWordState, withCards, reapplyPendingOperations, type Wordbook } from './wordbook';
import { storedOperation } from './wordbook-operation';
import { isSamePlace, wordbookWordSource, type WordbookWord, type WordbookWordSource } from './wordbook-word';

/** How many books the device keeps. All are written with each change, and every book asks for its words when it is opened. */
const mostBooks = 50;

/** The wordbook as one text for the device, without its cards. */
export function writeWordbook({ books, known, queue }: Wordbook): string {
  const states = [...books.values()].slice(-mostBooks).map(({ bookKey, revisionId, wordKeys }) => [
    bookKey,
    {
      bookKey,
      revisionId,
      words: Array.from(wordKeys, ([sourceRefId, wordKey]) => ({ sourceRefId, ...known.get(wordKey), wordKey })),
    },
  ]);
  return JSON.stringify({ schemaVersion: 1, states: Object.fromEntries(states), queue });
}

/** Fails when anything can't be read: then nothing of it can be trusted. */
export function readWordbook(record: string, cards: readonly WordbookWord[]): Wordbook {
  const { schemaVersion, states, queue } = anyObject(parseJson(record));
  if (schemaVersion !== 1) throw new FormatError('The wordbook was stored by another version');
  const waiting = list(storedOperation)(Array.isArray(queue) ? queue.filter(isJsonObject) : [], 'queue');
  // What waits comes first: a book that doesn't know it yet would take away the cards of words that were just kept.
  const wordbook = withCards(reapplyPendingOperations(emptyWordbook, waiting), cards);
  const answers = objectsIn(states).map((book) => bookWordbookState(book));
  const books = new Map(answers.map(({ book }) => [book.bookKey, book]));
  // All at once: book by book, a start would take seconds after some years.
  const words = answers.flatMap((answer) => answer.states);
  return mergeServerWordState({ ...wordbook, books }, words);
}

export function writeCards(cards: readonly WordbookWord[]): string {
  return JSON.stringify({ words: Object.fromEntries(cards.map((card) => [card.wordKey, storedWord(card)])) });
}

/** A card or a record that can't be read is left out, and reported to `spoilt`. */
export function readCards(record: string, spoilt: (error: unknown) => void): readonly WordbookWord[] {
  const drawer = readRecord(record, anyObject);
  if (!drawer) spoilt(new FormatError('A record of cards is damaged'));
  return objectsIn(drawer?.words).flatMap((word) => {
    try {
      return [readStoredWord(word)];
    } catch (error) {
      spoilt(error);
      return [];
    }
  });
}

const objectsIn = (members: unknown): readonly JsonObject[] =>
  isJsonObject(members) ? Object.values(members).filter(isJsonObject) : [];

/** Addresses of recordings expire, so they are left out. */
function storedWord(card: WordbookWord): object {
  const { sources, definitions, partOfSpeech, pronunciationAudioUrl: _, ...word } = card;
  return {
    ...word,
    projectionVersion: 2,
    partOfSpeechLabel: partOfSpeech,
    sourceBooks: sources.map(storedSource),
    definitions: definitions.map(({ partOfSpeech: key, ...definition }) => ({ ...definition, partOfSpeechKey: key })),
  };
}

function storedSource(source: WordbookWordSource): object {
  const { bookKey, bookTitle, revisionId, sourceRefId, sourceType, formInStory, sentence, example } = source;
  return {
    bookKey,
    title: bookTitle,
    revisionId,
    itemId: sourceRefId,
    sourceType,
    formInStory,
    sourceSentenceEn: sentence.text,
    sourceSentenceEnSegments: sentence.segments,
    sourceTranslation: sentence.translation,
    exampleEn: example.text,
    exampleEnSegments: example.segments,
    exampleTranslation: example.translation,
  };
}

const wordFields = object({
  wordKey: looseText,
  word: under(['word', 'displayWord'], looseText),
  phoneticUk: textIfAny,
  pronunciationAudioUrl: () => null,
  partOfSpeech: under(['partOfSpeechLabel', 'partOfSpeechZh'], textIfAny),
  meaning: under(['meaning', 'meaningZh'], textIfAny),
  addedAt: readUtcTimestamp,
  clientUpdatedAt: readUtcTimestamp,
  version: looseInteger,
  displayLocale: (value) => normalizeContentLocale(looseText(value ?? 'zh-Hans')),
  meaningUnavailable: (value) => value === true,
  missingDefinitionCount: looseInteger,
  foundBy: textIfAny,
});

const definitionFields = object({
  meaning: under(['meaning', 'meaningZh'], textIfAny),
  partOfSpeech: under(['partOfSpeechKey', 'partOfSpeechLabel', 'partOfSpeechZh'], textIfAny),
  senseOrder: looseInteger,
});

const ownPlace = object({
  bookKey: under(['sourceBookKey'], looseText),
  title: under(['sourceBookTitle'], looseText),
  revisionId: under(['sourceRevisionId'], looseInteger),
  sourceRefId: under(['sourceRefId', 'sourceItemId'], looseText),
  sourceType: (value) => value,
});

function readStoredWord(value: JsonObject): WordbookWord {
  const word = wordFields(value);
  if (!word.wordKey || !word.word) throw new FormatError('生词本词条缺少单词标识');
  const { sourceBooks = value['sources'], sourceBookCount, definitions } = value;
  const listed = (Array.isArray(sourceBooks) ? sourceBooks.filter(isJsonObject) : [])
    .map(wordbookWordSource)
    .filter(({ bookKey, sourceType }) => bookKey !== '' || sourceType === 'DICTIONARY');
  // Earlier versions named the first place beside the list.
  const place = ownPlace(value);
  const first = place.bookKey && place.sourceRefId && place.revisionId > 0 ? [wordbookWordSource(place)] : [];
  const sources = [...first.filter((source) => !listed.some((other) => isSamePlace(source, other))), ...listed];
  return {
    ...word,
    sources,
    sourceBookCount:
      sourceBookCount === undefined ? sources.filter(({ bookKey }) => bookKey !== '').length : looseInteger(sourceBookCount),
    definitions: (Array.isArray(definitions) ? definitions.filter(isJsonObject) : [])
      .map((definition) => definitionFields(definition))
      .flatMap(({ meaning, ...definition }) => (meaning === null ? [] : [{ ...definition, meaning }])),
  };
}
