import type { IconName } from '../ui/icon';
import type { ModuleCode } from './modules';

/** The picture on the badge of each module, by which a child who doesn't read yet knows it again. */
export const moduleIcons: Readonly<Record<ModuleCode, IconName>> = {
  WORD_MATCH: 'puzzle',
  LETTER_SPELLING: 'text-size',
  WORD_CROSS: 'crossword',
  STORY_GAP: 'edit',
  PHRASE_PRACTICE: 'chat',
  SENTENCE_PRACTICE: 'list',
  GRAMMAR_PRACTICE: 'bulb',
  READING_COMPREHENSION: 'document',
  ORIGINAL_TYPING: 'keyboard',
  PHONETIC_ASSEMBLY: 'speak',
  LISTENING_WORD_MEANING: 'sound',
  LISTENING_SENTENCE_MEANING: 'headphones',
  LISTENING_SCENE_COMPREHENSION: 'people',
};
