import { looseInteger, looseText, object, orFail } from '../base/json';

/** A word of a sentence, by which taps, hints and lookups name its place. */
export interface ReaderWord {
  readonly readerWordId: string;
  readonly surfaceWord: string;
  /** Offsets in the sentence's text, the end excluded. */
  readonly start: number;
  readonly end: number;
}

const englishWordPattern = /[A-Za-z]+(?:(?:['’]|-)[A-Za-z]+)*/g;

export function tokenizeReaderWords(sentenceId: string, displayText: string): readonly ReaderWord[] {
  return [...displayText.matchAll(englishWordPattern)].map(({ 0: surfaceWord, index }, position) => ({
    readerWordId: `${sentenceId}_word_${String(position + 1).padStart(3, '0')}`,
    surfaceWord,
    start: index,
    end: index + surfaceWord.length,
  }));
}

const listedWord = orFail(
  object({ readerWordId: looseText, surfaceWord: looseText, start: looseInteger, end: looseInteger }),
  'reader.json readerWords 格式无效',
);

/** A document that lists the words itself must agree, or its word ids would name others. */
export function agrees(listed: unknown, words: readonly ReaderWord[], path: string | undefined): boolean {
  if (!Array.isArray(listed) || listed.length !== words.length) return false;
  return words.every((word, index) => {
    const { readerWordId, surfaceWord, start, end } = listedWord(listed[index], `${path}.readerWords[${index}]`);
    return readerWordId === word.readerWordId && surfaceWord === word.surfaceWord && start === word.start && end === word.end;
  });
}
