/*
 * Lists the kinds of exercise that a book can have, and binds each to the function that derives
 * its exercises. The rows of one table hold group, titles and function; the exported list turns
 * them into objects, and the type of the codes comes from the same keys. Nothing is derived until
 * a caller runs `derive` with a book.
 */
import type { Explained } from '../library/book-source';
import type { Book } from '../library/library';
import { grammarPractice } from './grammar-practice';
import { letterSpelling } from './letter-spelling';
import { sceneListening, sentenceListening, wordListening } from './listening';
import { phoneticAssembly } from './phonetic-assembly';
import { phrasePractice } from './phrase-practice';
import type { Practice } from './practice';
import { readingComprehension } from './reading-comprehension';
import { sentencePractice } from './sentence-practice';
import { storyGap } from './story-gap';
import { storyTyping } from './story-typing';
import { wordCross } from './word-cross';
import { wordMatch } from './word-match';

export interface Module {
  readonly code: ModuleCode;
  readonly group: 'WORD_PRACTICE' | 'INTERACTIVE_PRACTICE';
  /**
   * Required makes a title in every language a must, where Explained alone may leave some out.
   */
  readonly title: Required<Explained>;
  readonly derive: (book: Book) => Practice;
}

/** Every kind of exercise. A child who passes all of one kind in a book earns its badge. */
const table = {
  WORD_MATCH: ['WORD_PRACTICE', '中英配对', 'Word matching', '単語マッチ', wordMatch],
  LETTER_SPELLING: ['WORD_PRACTICE', '字母拼词', 'Letter spelling', 'つづり', letterSpelling],
  WORD_CROSS: ['WORD_PRACTICE', '交叉拼词', 'Word crossword', 'クロスワード', wordCross],
  STORY_GAP: ['WORD_PRACTICE', '故事补词', 'Story gap fill', 'お話のあなうめ', storyGap],
  PHRASE_PRACTICE: ['INTERACTIVE_PRACTICE', '短语练习', 'Phrase practice', 'フレーズ練習', phrasePractice],
  SENTENCE_PRACTICE: ['INTERACTIVE_PRACTICE', '句型练习', 'Sentence practice', '文のかたち練習', sentencePractice],
  GRAMMAR_PRACTICE: ['INTERACTIVE_PRACTICE', '语法练习', 'Grammar practice', '文法練習', grammarPractice],
  READING_COMPREHENSION: ['INTERACTIVE_PRACTICE', '阅读理解', 'Reading comprehension', '読解', readingComprehension],
  ORIGINAL_TYPING: ['INTERACTIVE_PRACTICE', '原文打字', 'Story typing', 'お話タイピング', storyTyping],
  PHONETIC_ASSEMBLY: ['INTERACTIVE_PRACTICE', '音标组装', 'Phonetic assembly', '発音記号パズル', phoneticAssembly],
  LISTENING_WORD_MEANING: ['INTERACTIVE_PRACTICE', '听词选义', 'Word meaning listening', '単語のききとり', wordListening],
  LISTENING_SENTENCE_MEANING: [
    'INTERACTIVE_PRACTICE',
    '听句选意',
    'Sentence meaning listening',
    '文のききとり',
    sentenceListening,
  ],
  LISTENING_SCENE_COMPREHENSION: ['INTERACTIVE_PRACTICE', '情景听力', 'Listening in context', '場面のききとり', sceneListening],
} as const satisfies Record<string, readonly [Module['group'], string, string, string, Module['derive']]>;

/**
 * Comes from the keys, so a new row adds its code here by itself. `as const satisfies` keeps those
 * keys exact while it checks the rows; a plain Record<string, ...> annotation would widen this
 * type to string.
 */
export type ModuleCode = keyof typeof table;

/**
 * Object.entries types its keys as plain strings, hence the cast. The list keeps the order of the
 * rows. Titles are told apart by position alone: two swapped ones would still pass the type check,
 * as all are strings.
 */
export const modules: readonly Module[] = Object.entries(table).map(([code, [group, chinese, english, japanese, derive]]) => ({
  code: code as ModuleCode,
  group,
  title: { 'zh-Hans': chinese, en: english, ja: japanese },
  derive,
}));
