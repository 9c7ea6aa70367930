import type { LearningAudioRef } from '../audio/learning-voice';
import { isSamePlace, type WordbookWord, type WordbookWordSource } from '../words/wordbook-word';
import type { WordbookService } from './wordbook-service';

const named = (...parts: readonly (string | number)[]) => ['fennostrada', ...parts.map(encodeURIComponent)].join(':');

/** Asks for a word once more. */
export type AskAgain = WordbookService['fetchWordbookWordDetail'];

/** The service sends an address that works for a day. After that, the word is asked for again. */
const open = (address: string, renew: () => Promise<string | null | undefined>) => ({
  address: async (fresh: boolean) => (fresh ? await renew() : null) ?? address,
  assetPath: null,
});

export function soundOfWord({ wordKey, pronunciationAudioUrl }: WordbookWord, askAgain: AskAgain): LearningAudioRef | null {
  if (pronunciationAudioUrl === null) return null;
  return {
    ...open(pronunciationAudioUrl, async () => (await askAgain(wordKey)).word.pronunciationAudioUrl),
    id: named('wordbook', wordKey, 'pronunciation'),
    tapEvent: { bookKey: null, revisionId: null, contentId: wordKey, kind: 'WORD', entry: 'WORDBOOK_WORD' },
  };
}

/** Of the sentence in the story, or of the other example. */
export function soundOfSentence(
  { wordKey }: WordbookWord,
  source: WordbookWordSource,
  kind: 'sentence' | 'example',
  askAgain: AskAgain,
): LearningAudioRef | null {
  const { bookKey, revisionId, sourceType, sourceRefId } = source;
  const { audioUrl, clip } = source[kind];
  if (audioUrl === null) return null;
  const renew = async () => (await askAgain(wordKey)).contexts.find((other) => isSamePlace(other, source))?.[kind].audioUrl;
  const which = kind === 'sentence' ? 'source-sentence' : 'example';
  return {
    ...open(audioUrl, renew),
    id: named('wordbook-source', bookKey, revisionId, sourceType, sourceRefId, which),
    tapEvent: {
      bookKey,
      revisionId,
      contentId: sourceRefId,
      kind: kind === 'sentence' ? 'ORIGINAL' : 'EXAMPLE',
      entry: 'WORDBOOK_CONTEXT',
    },
    clip,
  };
}
