import type { Texts } from '../l10n/texts';
import type { CardTone } from '../ui/card';
import type { IconName } from '../ui/icon';
import type { LearningItem, LearningSectionCode } from './learning-items';

/** How a part of a book is shown wherever it can be chosen. */
export interface DestinationLook {
  readonly group: string;
  readonly title: string;
  /** How much is in it; null until the book's content has been loaded. */
  readonly count: string | null;
  /** How far the child is; null where that isn't counted. */
  readonly progress: string | null;
  readonly icon: IconName;
  readonly tone: Exclude<CardTone, 'plain'>;
}

export function sectionLook(
  code: LearningSectionCode,
  items: readonly LearningItem[] | null,
  { hub }: Texts<'learning'>,
): DestinationLook {
  // The exercises about phrases, patterns and grammar have the same signs, for children who don't read yet.
  const looks = {
    WORD: { title: hub.keyWords, icon: 'word-card', tone: 'sun' },
    PHRASE: { title: hub.usefulPhrases, icon: 'chat', tone: 'teal' },
    SENTENCE: { title: hub.sentencePatterns, icon: 'list', tone: 'coral' },
    GRAMMAR: { title: hub.grammarBasics, icon: 'bulb', tone: 'sun' },
  } as const;
  return {
    group: hub.learningContent,
    count: items && hub.learningItemCount({ count: items.length }),
    progress: null,
    ...looks[code],
  };
}
