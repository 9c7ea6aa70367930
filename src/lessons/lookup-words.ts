/*
 * Reads which words of a story sentence can be looked up, and checks them against that sentence.
 */
import { FormatError } from '../base/errors';
import { faultAt, list, looseInteger, looseText, object, orElse, orFail, under } from '../base/json';
import { faultOfTokens, type WordToken } from '../ui/word-tokens';

/**
 * The fallback is no position in a sentence, so a bad number is left to the check of the whole
 * list.
 */
const place = orElse(looseInteger, -1);

const lookupWord = orFail(
  object({
    text: under(['surfaceWord'], looseText),
    start: place,
    end: place,
    payload: under(['readerWordId'], looseText),
  }),
  '学习原文查词词位必须是对象',
);

/** The places of a story sentence's words in the book. If the list doesn't fit the sentence, only the places are lost. */
export function parseLearningLookupWords(
  value: unknown,
  sentence: string | null,
  report: (error: unknown, context: string) => void,
): readonly WordToken<string>[] {
  // A missing list is normal and isn't reported.
  if (value === undefined || value === null) return [];
  try {
    if (sentence === null || !Array.isArray(value)) throw new FormatError('学习原文查词词位格式无效');
    const words = list(lookupWord)(value, sentence);
    // One bad word discards the whole list.
    if (faultOfTokens(sentence, words) !== null || words.some(({ payload }) => !payload)) {
      throw faultAt(sentence, '学习原文查词词位与原文不一致');
    }
    return words;
  } catch (error) {
    // Only format faults are absorbed; anything else goes on to the caller.
    if (!(error instanceof FormatError)) throw error;
    report(error, '解析学习故事原文查词词位时');
    return [];
  }
}
