import { normalizePartOfSpeech, type PartOfSpeech } from '../words/part-of-speech';
import type { DictionaryItemModel } from '../words/senses';
import type { WordbookWord } from '../words/wordbook-word';

/** A word that was kept a moment ago has its first meaning only. */
export function sensesOf({ definitions, partOfSpeech, meaning }: WordbookWord): readonly DictionaryItemModel[] {
  if (definitions.length > 0 || meaning === null) return definitions;
  return [{ partOfSpeech, meaning, senseOrder: 0 }];
}

/** The parts of speech of a word, at most two: a hint for a child who tries to remember its meaning. */
export function partOfSpeechLabelsOf({ definitions, partOfSpeech }: WordbookWord): readonly PartOfSpeech[] {
  const written = [...definitions.map((sense) => sense.partOfSpeech), partOfSpeech].filter((label) => label?.trim());
  return [...new Set(written.map(normalizePartOfSpeech))].slice(0, 2);
}

/** A transcription without the slashes that some write around it. */
export const bareSigns = (phonetic: string | null) => (phonetic ?? '').replace(/^[\s/]+|[\s/]+$/g, '');
