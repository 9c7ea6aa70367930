import { FormatError } from '../base/errors';
import {
  anyObject,
  eachPart,
  filledText,
  integer,
  object,
  optional,
  orFail,
  readUtcTimestamp,
  text,
  under,
  type JsonObject,
  type Reader,
} from '../base/json';
import type { ListPage } from '../base/more-pages';
import type { BookContentService } from '../books/book-content-service';
import { parseLocalizedDisplayText } from '../books/content-locale';
import { searchTextOf } from '../words/search-text';
import {
  parseWordbookSourceType,
  wordbookWordSource,
  type WordbookDefinition,
  type WordbookWord,
  type WordbookWordSource,
} from '../words/wordbook-word';

export type WordbookSort = 'RECENT' | 'ALPHABETICAL';

/** What is looked for in the wordbook, and in which order. */
export interface WordQuestion {
  readonly search: string;
  readonly sort: WordbookSort;
}

export interface WordbookPage extends ListPage<WordbookWord> {
  readonly totalCount: number;
  readonly sourceBookCount: number;
}

interface WordbookWordDetail {
  readonly word: WordbookWord;
  /** Every place it was met, with its sentences. */
  readonly contexts: readonly WordbookWordSource[];
}

const pageSize = 30;

type Reachable = (address: string) => string;

/** Asks for kept words in the language of explanations. */
export class WordbookService {
  readonly content: BookContentService;
  readonly #reachable: Reachable;

  /** `reachable` makes an address of a development service work on this device. */
  constructor(content: BookContentService, reachable: Reachable) {
    this.content = content;
    this.#reachable = reachable;
  }

  async fetchWordbookPage({ search, sort }: WordQuestion, cursor: string | null): Promise<WordbookPage> {
    const wanted = searchTextOf(search);
    const query = { ...(wanted && { query: wanted }), sort, ...(cursor && { cursor }), limit: pageSize };
    const answer = await this.content.requestLocalizedBookContent('/api/v2/learning/wordbook', { scope: 'wordbook', query });
    return object({
      items: eachPart(
        'Missing localized wordbook items',
        'Invalid localized wordbook entry',
        localizedWord(answer.contentLocale, this.#reachable),
      ),
      next: under(['nextCursor'], optional(text)),
      totalCount: integer,
      sourceBookCount: integer,
    })(answer.data);
  }

  async fetchWordbookWordDetail(wordKey: string): Promise<WordbookWordDetail> {
    const path = `/api/v2/learning/wordbook/words/${encodeURIComponent(wordKey)}`;
    const { data, contentLocale } = await this.content.requestLocalizedBookContent(path, { scope: 'wordbook' });
    const missing = 'Missing localized wordbook detail';
    const { entry, contexts } = object({
      entry: orFail(anyObject, missing),
      contexts: under(
        ['sourceBooks'],
        eachPart(missing, 'Invalid localized wordbook context', localizedContext(contentLocale, this.#reachable)),
      ),
    })(data);
    parseWordbookSourceType(entry.sourceType);
    const word = localizedWord(contentLocale, this.#reachable)(entry);
    if (word.wordKey !== wordKey) throw new FormatError('Wordbook detail identity mismatch');
    return { word, contexts };
  }
}

function localizedWord(locale: string, reachable: Reachable): Reader<WordbookWord> {
  const address = optional((value, path) => reachable(text(value, path)));
  const partOfSpeech = under(['partOfSpeechKey'], optional(text));
  const definition = object({ meaning: parseLocalizedDisplayText(locale), partOfSpeech, senseOrder: integer });
  const [incomplete, noIdentity] = ['Incomplete wordbook language entry', 'Missing wordbook identity'];
  const word = object({
    wordKey: orFail(filledText, noIdentity),
    word: orFail(filledText, noIdentity),
    phoneticUk: optional(text),
    pronunciationAudioUrl: address,
    partOfSpeech,
    meaning: parseLocalizedDisplayText(locale),
    addedAt: readUtcTimestamp,
    clientUpdatedAt: readUtcTimestamp,
    version: integer,
    sourceBookCount: integer,
    sources: under(
      ['sourceBooks'],
      eachPart(incomplete, 'Invalid wordbook source', (source) => withoutTranslations(anyObject(source))),
    ),
    definitions: eachPart(incomplete, 'Invalid wordbook definition', definition),
    foundBy: optional(text),
  });
  return (value, path) => {
    const read = word(value, path);
    if (read.sources.length === 0) throw new FormatError(noIdentity);
    const definitions = read.definitions.flatMap(({ meaning, ...sense }): readonly WordbookDefinition[] =>
      meaning === null ? [] : [{ ...sense, meaning }],
    );
    return {
      ...read,
      definitions,
      displayLocale: locale,
      meaningUnavailable: read.meaning === null,
      missingDefinitionCount: read.definitions.length - definitions.length,
    };
  };
}

/** In a list, only the places themselves matter. */
const withoutTranslations = (source: JsonObject) =>
  wordbookWordSource({ ...source, sourceTranslation: null, exampleTranslation: null });

const contentIdentity = orFail(
  object({
    contentSha256: (value) => {
      if (typeof value !== 'string' || !/^[a-f0-9]{64}$/.test(value)) throw new FormatError('expected a SHA-256');
    },
  }),
  'Missing wordbook source content identity',
);

function localizedContext(locale: string, reachable: Reachable): Reader<WordbookWordSource> {
  const translations = object({
    sentence: under(['sourceTranslation'], parseLocalizedDisplayText(locale)),
    example: under(['exampleTranslation'], parseLocalizedDisplayText(locale)),
  });
  return (value, path) => {
    const source = anyObject(value, path);
    if (parseWordbookSourceType(source.sourceType) !== 'DICTIONARY') contentIdentity(source);
    const { sentence, example, ...place } = withoutTranslations(source);
    const translated = translations(source, path);
    const heard = (audioUrl: string | null) => (audioUrl === null ? null : reachable(audioUrl));
    return {
      ...place,
      sentence: { ...sentence, translation: translated.sentence, audioUrl: heard(sentence.audioUrl) },
      example: { ...example, translation: translated.example, audioUrl: heard(example.audioUrl) },
    };
  };
}
