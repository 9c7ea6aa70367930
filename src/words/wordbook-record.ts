import { FormatError } from '../base/errors';
import {
  anyObject,
  isJsonObject,
  list,
  looseInteger,
  looseText,
  object,
  parseJson,
  textIfAny,
  under,
  type JsonObject,
} from '../base/json';
import { normalizeContentLocale } from '../books/content-locale';
import { timeIfAny, bookWordbookState, type WordbookWordState } from './word-state';
import { emptyWordbook, withQueue, withStates, withBook, withCards, type Wordbook } from './wordbook';
import { storedOperation } from './wordbook-operation';
import { isSamePlace, wordbookWordSource, type WordbookWord, type WordbookWordSource } from './wordbook-word';

/** The wordbook as one text for the device. Addresses of recordings run out and are left away. */
export function writeWordbook({ books, known, queue, cards }: Wordbook): string {
  const states = Array.from(books.values(), ({ bookKey, revisionId, wordKeys }) => [
    bookKey,
    {
      bookKey,
      revisionId,
      words: Array.from(wordKeys, ([sourceRefId, wordKey]) => ({ sourceRefId, ...known.get(wordKey), wordKey })),
    },
  ]);
  const words = Array.from(cards.values(), (card) => [card.wordKey, storedWord(card, known.get(card.wordKey))]);
  return JSON.stringify({
    schemaVersion: 1,
    states: Object.fromEntries(states),
    queue,
    words: Object.fromEntries(words),
  });
}

/** Fails when anything but a card can't be read: then nothing of it can be trusted. `spoilt` hears of such cards. */
export function readWordbook(record: string, spoilt: (error: unknown) => void): Wordbook {
  const { schemaVersion, states, queue, words } = anyObject(parseJson(record));
  if (schemaVersion !== 1) throw new FormatError('The wordbook was stored by another version');
  const cards = objectsIn(words).flatMap((word) => {
    try {
      return [readStoredWord(word)];
    } catch (error) {
      spoilt(error);
      return [];
    }
  });
  let wordbook = withCards(emptyWordbook, cards);
  // What the service said of a word is kept only for books. Any other word that has a card is kept.
  wordbook = withStates(
    wordbook,
    cards.map(({ wordKey, clientUpdatedAt, version }) => ({ wordKey, inWordbook: true, clientUpdatedAt, version })),
  );
  for (const book of objectsIn(states)) wordbook = withBook(wordbook, bookWordbookState(book));
  return withQueue(wordbook, list(storedOperation)(Array.isArray(queue) ? queue.filter(isJsonObject) : [], 'queue'));
}

const objectsIn = (members: unknown): readonly JsonObject[] =>
  isJsonObject(members) ? Object.values(members).filter(isJsonObject) : [];

function storedWord(card: WordbookWord, state: WordbookWordState | undefined): object {
  const { sources, definitions, partOfSpeech, pronunciationAudioUrl: _, ...word } = card;
  return {
    ...word,
    projectionVersion: 2,
    partOfSpeechLabel: partOfSpeech,
    clientUpdatedAt: state?.clientUpdatedAt ?? word.clientUpdatedAt,
    version: state?.version ?? word.version,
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
  addedAt: timeIfAny,
  clientUpdatedAt: timeIfAny,
  version: looseInteger,
  displayLocale: (value) => normalizeContentLocale(looseText(value ?? 'zh-Hans')),
  meaningUnavailable: (value) => value === true,
  missingDefinitionCount: looseInteger,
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
