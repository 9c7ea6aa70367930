import { oneOf, orFail } from '../base/json';

/** All kinds of exercises, in their order. Each has a badge that a book can award. */
export const moduleCodes = [
  'WORD_MATCH',
  'LETTER_SPELLING',
  'WORD_CROSS',
  'STORY_GAP',
  'PHRASE_PRACTICE',
  'SENTENCE_PRACTICE',
  'GRAMMAR_PRACTICE',
  'READING_COMPREHENSION',
  'ORIGINAL_TYPING',
  'PHONETIC_ASSEMBLY',
  'LISTENING_WORD_MEANING',
  'LISTENING_SENTENCE_MEANING',
  'LISTENING_SCENE_COMPREHENSION',
] as const;

export type ModuleCode = (typeof moduleCodes)[number];

export const moduleCode = orFail(oneOf(...moduleCodes), '不支持的学习模块代码');

/** The group under which the service files a module. */
export function groupOfModule(code: ModuleCode): 'WORD_PRACTICE' | 'INTERACTIVE_PRACTICE' {
  return moduleCodes.indexOf(code) < 4 ? 'WORD_PRACTICE' : 'INTERACTIVE_PRACTICE';
}
