/*
 * Builds a wordbook entry from one learning item and the book's word state, without waiting for
 * the service. The item's id leads to its word key; the item then becomes a word with a single
 * source that holds its story sentence and its example. All recordings pass through lastingUrl, so
 * signed ones appear as null.
 */
import type { LearningAudioRef } from '../audio/learning-voice';
import type { Texts } from '../l10n/texts';
import type { BookWordbookState } from '../words/word-state';
import type { WordbookSentence, WordbookWord } from '../words/wordbook-word';
import { headwordOrPlaceholder } from './item-texts';
import type { LearningItem, LearningSentence } from './learning-items';

/** What the wordbook shows of a word that was just kept, until the service lists it. */
export function buildLearningWordbookWord(
  item: LearningItem,
  { bookKey, revisionId, wordKeys }: BookWordbookState,
  bookTitle: string,
  locale: string,
  text: Texts<'learning'>,
): WordbookWord | null {
  // No entry can be built for an item that has no key yet or for a revision below 1; the caller
  // gets null.
  const wordKey = wordKeys.get(item.id);
  if (wordKey === undefined || revisionId < 1) return null;
  const { phoneticUk, partOfSpeech, meaning, formInStory } = item;
  return {
    wordKey,
    word: headwordOrPlaceholder(item, text),
    phoneticUk,
    pronunciationAudioUrl: lastingUrl(item.pronunciationAudio),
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
        sentence: kept(item.source),
        example: kept(item.example),
      },
    ],
    definitions: [],
    displayLocale: locale,
    meaningUnavailable: false,
    missingDefinitionCount: 0,
  };
}

/** A signed address works for minutes only: then the service sends one with the word. */
const lastingUrl = (audio: LearningAudioRef | null) => audio?.url ?? null;

/**
 * Word places are left behind here, so the entry keeps the emphasis but not the links into the
 * book.
 */
const kept = ({ text, segments, translation, audio }: LearningSentence): WordbookSentence => ({
  text,
  segments,
  translation,
  audioUrl: lastingUrl(audio),
  clip: null,
});
