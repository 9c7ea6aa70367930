import type { LearningVoice } from '../audio/learning-voice';
import type { LearningItem } from '../lessons/learning-items';
import type { WordLookup } from '../lessons/word-lookup';
import type { WordKeeping } from './wordbook-toggle-button';

/** What the cards of a section can do. */
export interface LearningTools {
  readonly voice: LearningVoice;
  /** The language of meanings and translations. */
  readonly locale: string;
  readonly openItemSheet: (item: LearningItem) => void;
  readonly keeping: WordKeeping;
  /** Makes words a way into the dictionary. */
  readonly lookUpWord?: (lookup: WordLookup) => void;
}
