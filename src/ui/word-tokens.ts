/** A word of a text. Offsets count UTF-16 units, the end excluded. */
export interface WordToken<Payload = undefined> {
  readonly text: string;
  readonly start: number;
  readonly end: number;
  readonly payload?: Payload;
}

const plainWords = /[A-Za-z]+(?:['’-][A-Za-z]+)*/g;
// A letter with its accent is one sign, or two: the letter and the accent after it.
const accentedLetters = '(?:[A-Za-zÀ-ÖØ-öø-ÿ][\\u0300-\\u036f]*)+';
const accentedWords = new RegExp(`${accentedLetters}(?:['’-]${accentedLetters})*`, 'g');

/** The words of an English text. Apostrophes and hyphens count between letters only. */
export function tokenizeWords(text: string, accented = false): readonly WordToken[] {
  return [...text.matchAll(accented ? accentedWords : plainWords)].map(({ 0: word, index }) => ({
    text: word,
    start: index,
    end: index + word.length,
  }));
}

export function isSingleWord(text: string): boolean {
  return tokenizeWords(text, true)[0]?.text === text;
}

/** A sentence in consecutive pieces, some of them emphasized. */
export interface HighlightedSegment {
  readonly text: string;
  readonly highlighted: boolean;
}

export interface StyledTextRange {
  readonly start: number;
  readonly end: number;
}

export function highlightedRanges(segments: readonly HighlightedSegment[]): readonly StyledTextRange[] {
  let at = 0;
  return segments.flatMap(({ text, highlighted }) => {
    const start = at;
    at += text.length;
    return highlighted ? [{ start, end: at }] : [];
  });
}

/** Every place of this word in the text, in upper or lower case. A hyphen separates words: "well" is found in "well-known". */
export function rangesOfWord(text: string, word: string): readonly StyledTextRange[] {
  const wanted = word.trim().replaceAll(/[^\w\s]/g, String.raw`\$&`);
  if (!wanted) return [];
  const alone = new RegExp(String.raw`(?<![A-Za-z]|[A-Za-z]['’–])${wanted}(?![A-Za-z]|['’–][A-Za-z])`, 'gi');
  return Array.from(text.matchAll(alone), ({ 0: { length }, index }) => ({ start: index, end: index + length }));
}

interface TextPiece<Payload> extends StyledTextRange {
  readonly token: WordToken<Payload> | null;
  readonly highlighted: boolean;
}

/**
 * Cuts a text where a word or a highlight begins or ends. Words given with it must lie in the text, in order
 * and apart, and say what stands there; otherwise none of them can be trusted.
 */
export function cutText<Payload>(
  text: string,
  tokens: readonly WordToken<Payload>[],
  highlights: readonly StyledTextRange[],
): readonly TextPiece<Payload>[] {
  const inside = highlights.filter(({ start, end }) => start >= 0 && start < end && end <= text.length);
  const edges = [...new Set([0, text.length, ...[...tokens, ...inside].flatMap(({ start, end }) => [start, end])])].toSorted(
    (one, other) => one - other,
  );
  const covers = (start: number, end: number) => (range: StyledTextRange) => range.start <= start && range.end >= end;
  return edges.slice(1).map((end, index) => {
    const start = edges[index] ?? 0;
    return {
      start,
      end,
      token: tokens.find(covers(start, end)) ?? null,
      highlighted: inside.some(covers(start, end)),
    };
  });
}

/** Why words don't fit their text, for the log; null when they do. */
export function faultOfTokens(text: string, tokens: readonly WordToken<unknown>[]): string | null {
  let before = 0;
  for (const { start, end, text: word } of tokens) {
    if (start < before || start >= end || end > text.length) return 'token 范围无效或重叠';
    if (text.slice(start, end) !== word) return 'token 词面与原文不一致';
    before = end;
  }
  return null;
}
