import type { StyledTextRange } from '../ui/word-tokens';

/** "Tom's" and "tom", "cats'" and "cats" are one word here. */
function normalizeLookupWord(word: string): string {
  return word.trim().replace(/'s?$/, '').toLowerCase();
}

/** Where the looked-up word stands in its sentence. A single letter is never emphasized: it would be everywhere. */
export function lookupHighlights(sentence: string, word: string): readonly StyledTextRange[] {
  const plain = (text: string) => text.replaceAll('’', "'");
  const wanted = normalizeLookupWord(plain(word));
  return [...plain(sentence).matchAll(/[a-z]+(?:[-'][a-z]+)*/gi)]
    .filter(({ 0: found }) => found.length > 1 && found.length <= 30 && normalizeLookupWord(found) === wanted)
    .map(({ 0: found, index }) => ({ start: index, end: index + found.length }));
}
