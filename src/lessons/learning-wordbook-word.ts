import type { Texts } from '../l10n/texts';
import type { BookWordbookState } from '../words/word-state';
import type { WordbookSentence, WordbookWord } from '../words/wordbook-word';
import { headwordOrPlaceholder } from './item-texts';
import type { LearningItem, LearningSentence } from './learning-items';

/** What the wordbook shows of a word that was just kept, until the service tells of it. */
export function buildLearningWordbookWord(
  item: LearningItem,
  { bookKey, revisionId, wordKeys }: BookWordbookState,
  bookTitle: string,
  locale: string,
  text: Texts<'learning'>,
): WordbookWord | null {
  const wordKey = wordKeys.get(item.id);
  if (wordKey === undefined || revisionId < 1) return null;
  const { phoneticUk, partOfSpeech, meaning, formInStory } = item;
  return {
    wordKey,
    word: headwordOrPlaceholder(item, text),
    phoneticUk,
    pronunciationAudioUrl: null,
    partOfSpeech,
    meaning,
    addedAt: null,
    clientUpdatedAt: null,
    version: 0,
    sourceBookCount: 1,
    sources: [
      {
        sourceType: 'LEARNING_ITEM',
        bookKey,
        bookTitle,
        revisionId,
        sourceRefId: item.id,
        formInStory,
        sentence: silent(item.source),
        example: silent(item.example),
      },
    ],
    definitions: [],
    displayLocale: locale,
    meaningUnavailable: false,
    missingDefinitionCount: 0,
  };
}

/** Recordings of a book are signed for minutes: the service sends them with the word. */
const silent = ({ text, segments, translation }: LearningSentence): WordbookSentence => ({
  text,
  segments,
  translation,
  audioUrl: null,
  clip: null,
});
