import type { LearningAudioRef } from '../audio/learning-voice';
import type { WordbookSentence, WordbookWord, WordPlace } from '../words/wordbook-word';

const named = (...parts: readonly (string | number)[]) => ['fennostrada', ...parts.map(encodeURIComponent)].join(':');

/** The service sends an address that works for a day. */
const open = (address: string) => ({ address: () => Promise.resolve(address), assetPath: null });

export function soundOfWord({ wordKey, pronunciationAudioUrl }: WordbookWord): LearningAudioRef | null {
  if (pronunciationAudioUrl === null) return null;
  return {
    ...open(pronunciationAudioUrl),
    id: named('wordbook', wordKey, 'pronunciation'),
    tapEvent: { bookKey: null, revisionId: null, contentId: wordKey, kind: 'WORD', entry: 'WORDBOOK_WORD' },
  };
}

export function soundOfSentence(
  { bookKey, revisionId, sourceType, sourceRefId }: WordPlace,
  { audioUrl, clip }: WordbookSentence,
  kind: 'ORIGINAL' | 'EXAMPLE',
): LearningAudioRef | null {
  if (audioUrl === null) return null;
  const which = kind === 'ORIGINAL' ? 'source-sentence' : 'example';
  return {
    ...open(audioUrl),
    id: named('wordbook-source', bookKey, revisionId, sourceType, sourceRefId, which),
    tapEvent: { bookKey, revisionId, contentId: sourceRefId, kind, entry: 'WORDBOOK_CONTEXT' },
    clip,
  };
}
