import { isJsonObject } from '../base/json';
import type { HighlightedSegment } from '../ui/word-tokens';

/** The emphasized parts of a sentence. Pieces that don't make up exactly this sentence emphasize nothing. */
export function parseHighlightedSegments(value: unknown, sentence: string | null): readonly HighlightedSegment[] {
  if (sentence === null || !Array.isArray(value)) return [];
  const segments: HighlightedSegment[] = [];
  for (const element of value as readonly unknown[]) {
    if (!isJsonObject(element)) return [];
    const { text, highlighted } = element;
    if (typeof text !== 'string' || text === '' || typeof highlighted !== 'boolean') return [];
    segments.push({ text, highlighted });
  }
  const whole = segments.map(({ text }) => text).join('') === sentence;
  return whole && segments.some(({ highlighted }) => highlighted) ? segments : [];
}
