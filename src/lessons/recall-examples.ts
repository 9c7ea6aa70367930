import type { LearningAudioRef } from '../audio/learning-voice';
import type { LearningItem, LearningSentence } from './learning-items';

/** Where an example comes from. Of two that say the same, the kind that stands first here is kept. */
const kinds = ['storyOriginal', 'storyExample', 'extension'] as const;

type LearningExampleKind = (typeof kinds)[number];

export interface RecallExample {
  readonly item: LearningItem;
  readonly kind: LearningExampleKind;
  readonly sentence: LearningSentence;
  readonly audio: LearningAudioRef;
}

/** The sentences that a child can listen to and guess what they are about, each once. */
export function recallExampleList(items: readonly LearningItem[]): readonly RecallExample[] {
  const kept = new Map<string, RecallExample>();
  for (const item of items) {
    const offers = [
      ['storyOriginal', item.source],
      ...item.storyExamples.map((sentence) => ['storyExample', sentence] as const),
      ['extension', item.example],
    ] as const;
    for (const [kind, sentence] of offers) {
      const { text, translation, audio } = sentence;
      if (text === null || translation === null || !audio) continue;
      const key = sameSentence(text);
      const before = kept.get(key);
      if (!before || kinds.indexOf(kind) < kinds.indexOf(before.kind)) kept.set(key, { item, kind, sentence, audio });
    }
  }
  return [...kept.values()];
}

/** What two spellings of one sentence have in common. */
function sameSentence(text: string): string {
  const plain = text.trim().replace(/\s+/g, ' ').replace(/[‘’]/g, "'").replace(/[“”]/g, '"').toLowerCase();
  return plain.endsWith('..') ? plain : plain.replace(/ *\.$/, '');
}
