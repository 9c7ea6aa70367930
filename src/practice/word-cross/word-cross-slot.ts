import { FormatError } from '../../base/errors';

/** Where a word lies. Cells count from 0 at the top left. */
export interface WordCrossSlot {
  readonly row: number;
  readonly column: number;
  readonly down: boolean;
  readonly length: number;
  /** The tiles of letters that words before this one have brought, by their places in the word. */
  readonly fixed: ReadonlyMap<number, string>;
}

/** The row and column of each letter. */
export function cellsOf({ row, column, down, length }: WordCrossSlot): readonly (readonly [row: number, column: number])[] {
  return Array.from({ length }, (_, place) => (down ? [row + place, column] : [row, column + place]));
}

interface PlacedWord {
  readonly lemma: string;
  readonly question: { readonly slot: WordCrossSlot };
}

/** Every word but the first, which lies flat, crosses one before it, with the same letter and from the other side. */
export function checkPlacement(
  { rows, columns }: { readonly rows: number; readonly columns: number },
  words: readonly PlacedWord[],
): void {
  const board = new Map<string, { readonly letter: string | undefined; readonly ways: ReadonlySet<boolean> }>();
  for (const [index, { lemma, question }] of words.entries()) {
    const { slot } = question;
    if (index === 0 && slot.down) throw new FormatError('交叉拼词槽位与单词不一致');
    const crossed = cellsOf(slot).flatMap(([row, column], place) => {
      if (row < 0 || row >= rows || column < 0 || column >= columns) throw new FormatError('交叉拼词槽位越界');
      const before = board.get(`${row} ${column}`);
      if (before && (before.letter !== lemma[place] || before.ways.has(slot.down))) throw new FormatError('交叉拼词字母冲突');
      board.set(`${row} ${column}`, { letter: lemma[place], ways: new Set([...(before?.ways ?? []), slot.down]) });
      return before ? [place] : [];
    });
    if (index > 0 && crossed.length === 0) throw new FormatError('交叉拼词包含孤立单词');
    const given = [...slot.fixed.keys()];
    if (given.length !== crossed.length || !crossed.every((place) => slot.fixed.has(place))) {
      throw new FormatError('交叉拼词固定字母无效');
    }
  }
}
