import { FormatError } from '../base/errors';
import { isJsonObject, looseInteger, looseText } from '../base/json';
import { areSoundTokens, type WordToken } from '../ui/word-tokens';

/** Where the words of a story sentence stand in the book. A list that doesn't fit the sentence costs only the places. */
export function readLookupWords(
  value: unknown,
  sentence: string | null,
  report: (error: unknown, context: string) => void,
): readonly WordToken<string>[] {
  if (value === undefined || value === null) return [];
  try {
    if (sentence === null || !Array.isArray(value)) throw new FormatError('学习原文查词词位格式无效');
    const words = value.map((word: unknown) => {
      if (!isJsonObject(word)) throw new FormatError('学习原文查词词位必须是对象');
      return {
        text: looseText(word.surfaceWord),
        start: looseInteger(word.start ?? -1),
        end: looseInteger(word.end ?? -1),
        payload: looseText(word.readerWordId),
      };
    });
    if (!areSoundTokens(sentence, words) || words.some(({ payload }) => !payload))
      throw new FormatError('学习原文查词词位与原文不一致');
    return words;
  } catch (error) {
    if (!(error instanceof FormatError)) throw error;
    report(error, '解析学习故事原文查词词位时');
    return [];
  }
}
