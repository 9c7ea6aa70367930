/** Two spaces count as one, and accents come in one sign or two. A space at the end stays: the next word follows it. */
const squeezed = (text: string) =>
  text
    .normalize('NFC')
    .replace(/^[\s\u0085]+/, '')
    .replace(/\s+/g, ' ');

/** Keyboards differ in their quotation marks. */
const folded = (text: string) => text.replace(/[“”＂]/g, '"').replace(/[‘’＇]/g, "'");

/** Two texts are the same when these are. */
export function normalizeForComparison(text: string): string {
  return folded(squeezed(text)).replace(/[\s\u0085]+$/, '');
}

export interface Sign {
  readonly sign: string;
  readonly state: 'right' | 'wrong' | 'open';
}

/** What was typed over what is to be typed, sign by sign. */
export function signsOf(typed: string, wanted: string): readonly Sign[] {
  const others = Array.from(squeezed(wanted).trimEnd());
  const all = Array.from(squeezed(typed));
  // A space after the last sign is no mistake.
  const own = all.length === others.length + 1 && all.at(-1) === ' ' ? all.slice(0, -1) : all;
  return Array.from({ length: Math.max(own.length, others.length) }, (_, index): Sign => {
    const sign = own[index];
    const other = others[index];
    if (sign === undefined) return { sign: other ?? '', state: 'open' };
    return other !== undefined && folded(sign) === folded(other) ? { sign: other, state: 'right' } : { sign, state: 'wrong' };
  });
}

/** How many signs stand before this place of a typed text. */
export function signsBefore(typed: string, place: number): number {
  return Array.from(squeezed(typed.slice(0, place))).length;
}

export function countSigns(typed: string, wanted: string, state: 'right' | 'wrong'): number {
  return signsOf(typed, wanted).filter((sign) => sign.state === state).length;
}
