import { oneOf, orFail } from '../base/json';
import type { IconName } from '../ui/icon';

interface Module {
  /** The group to which the service assigns it. */
  readonly group: 'WORD_PRACTICE' | 'INTERACTIVE_PRACTICE';
  /** How the service names it in its records, whatever the language of the app. */
  readonly recordedAs: string;
  /** Shown beside it in a book and on its badge, so that a child who doesn't read yet knows it again. */
  readonly icon: IconName;
}

const inGroup =
  (group: Module['group']) =>
  (recordedAs: string, icon: IconName): Module => ({ group, recordedAs, icon });
const word = inGroup('WORD_PRACTICE');
const interactive = inGroup('INTERACTIVE_PRACTICE');

/** All kinds of exercises, in their order. Each has a badge that a book can award. */
export const modules = {
  WORD_MATCH: word('中英配对', 'puzzle'),
  LETTER_SPELLING: word('字母拼词', 'text-size'),
  WORD_CROSS: word('交叉拼词', 'crossword'),
  STORY_GAP: word('故事补词', 'edit'),
  PHRASE_PRACTICE: interactive('短语练习', 'chat'),
  SENTENCE_PRACTICE: interactive('句型练习', 'list'),
  GRAMMAR_PRACTICE: interactive('语法练习', 'bulb'),
  READING_COMPREHENSION: interactive('阅读理解', 'document'),
  ORIGINAL_TYPING: interactive('原文打字', 'keyboard'),
  PHONETIC_ASSEMBLY: interactive('音标组装', 'speak'),
  LISTENING_WORD_MEANING: interactive('听词选义', 'sound'),
  LISTENING_SENTENCE_MEANING: interactive('听句选意', 'headphones'),
  LISTENING_SCENE_COMPREHENSION: interactive('情景听力', 'people'),
};

export type LearningModuleCode = keyof typeof modules;

export const moduleCodes = Object.keys(modules) as LearningModuleCode[];

export const parsePracticeModuleCode = orFail(oneOf(...moduleCodes), '不支持的学习模块代码');
