import { FormatError } from '../base/errors';
import { looseInteger, looseText, object, textIfAny, under, type JsonObject, type Reader } from '../base/json';
import type { HighlightedSegment } from '../ui/word-tokens';
import { parseHighlightedSegments } from './highlighted-segments';

/** How a word was met: as something that a book teaches, in its text, or in the dictionary. */
type WordbookSourceType = 'LEARNING_ITEM' | 'READER_WORD' | 'DICTIONARY';

/** Where a word comes from. The service finds the word by it. */
export interface WordPlace {
  readonly sourceType: WordbookSourceType;
  /** Empty for a word from the dictionary. */
  readonly bookKey: string;
  readonly revisionId: number;
  readonly sourceRefId: string;
}

/** An English sentence with the word in it. */
export interface WordbookSentence {
  readonly text: string | null;
  readonly segments: readonly HighlightedSegment[];
  readonly translation: string | null;
  readonly audioUrl: string | null;
  /** The part of the recording that says it, in milliseconds; null for all of it. */
  readonly clip: { readonly start: number; readonly end: number } | null;
}

export interface WordbookWordSource extends WordPlace {
  readonly bookTitle: string;
  readonly formInStory: string | null;
  /** Where the story has it. */
  readonly sentence: WordbookSentence;
  /** A sentence that isn't in the book. */
  readonly example: WordbookSentence;
}

export interface WordbookDefinition {
  readonly partOfSpeech: string | null;
  readonly meaning: string;
  readonly senseOrder: number;
}

/** A kept word as the wordbook shows it. */
export interface WordbookWord {
  /** The same in all books and on all devices. */
  readonly wordKey: string;
  readonly word: string;
  readonly phoneticUk: string | null;
  readonly pronunciationAudioUrl: string | null;
  readonly partOfSpeech: string | null;
  readonly meaning: string | null;
  /** Null on a card for a word that is about to be kept. */
  readonly addedAt: Date | null;
  readonly clientUpdatedAt: Date | null;
  readonly version: number;
  readonly sourceBookCount: number;
  readonly sources: readonly WordbookWordSource[];
  readonly definitions: readonly WordbookDefinition[];
  /** Its forms, and other ways to write what it means. Only some answers of the service have it. */
  readonly foundBy?: string | null;
  /** The language of its meanings. */
  readonly displayLocale: string;
  /** There is no meaning in that language. */
  readonly meaningUnavailable: boolean;
  /** How many senses have no text in that language. */
  readonly missingDefinitionCount: number;
}

const sourceTypes: readonly unknown[] = ['LEARNING_ITEM', 'READER_WORD', 'DICTIONARY'] satisfies readonly WordbookSourceType[];

export const parseWordbookSourceType: Reader<WordbookSourceType> = (value) => {
  if (!sourceTypes.includes(value)) throw new FormatError(`未知的生词来源类型：${looseText(value) || 'null'}`);
  return value as WordbookSourceType;
};

/** Seconds, as a number or as text, become milliseconds. */
function readAudioSeconds(value: unknown): number | null {
  const seconds = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof seconds === 'number' && Number.isFinite(seconds) && seconds >= 0 ? seconds * 1000 : null;
}

/** The part of a recording between two moments; null when they don't enclose any. */
function clipOf(startSeconds: unknown, endSeconds: unknown): WordbookSentence['clip'] {
  const [start, end] = [readAudioSeconds(startSeconds), readAudioSeconds(endSeconds)];
  return start !== null && end !== null && start < end ? { start, end } : null;
}

const sourceFields = object({
  sourceType: (value: unknown) => parseWordbookSourceType(value ?? 'LEARNING_ITEM'),
  bookKey: looseText,
  bookTitle: under(['title', 'bookTitle', 'titleEn', 'titleZh'], looseText),
  revisionId: looseInteger,
  sourceRefId: under(['sourceRefId', 'itemId'], looseText),
  formInStory: textIfAny,
});

const sentenceFields = object({
  text: under(['sourceSentenceEn'], textIfAny),
  translation: under(['sourceTranslation', 'sourceTranslationZh'], textIfAny),
  audioUrl: under(['sourceSentenceAudioUrl'], textIfAny),
});

const exampleFields = object({
  text: under(['exampleEn'], textIfAny),
  translation: under(['exampleTranslation', 'exampleZh'], textIfAny),
  audioUrl: under(['exampleAudioUrl'], textIfAny),
});

/** Reads a place both as the device keeps it and as the service lists it. */
export function wordbookWordSource(value: JsonObject): WordbookWordSource {
  const sentence = sentenceFields(value);
  const example = exampleFields(value);
  return {
    ...sourceFields(value),
    sentence: {
      ...sentence,
      segments: parseHighlightedSegments(value['sourceSentenceEnSegments'], sentence.text),
      clip: clipOf(value['sourceSentenceAudioStartSeconds'], value['sourceSentenceAudioEndSeconds']),
    },
    example: { ...example, segments: parseHighlightedSegments(value['exampleEnSegments'], example.text), clip: null },
  };
}

export function isSamePlace(one: WordPlace, other: WordPlace): boolean {
  return one.bookKey === other.bookKey && one.revisionId === other.revisionId && one.sourceRefId === other.sourceRefId;
}
