import { currentWordCrossAnswer } from './answer';
import type { WordCrossExercise } from './content';
import { cellsOf } from './word-cross-slot';

interface WordCrossCell {
  readonly row: number;
  readonly column: number;
  readonly letter: string | null;
  /** The tile that the child has just put there. */
  readonly tile: string | null;
  /** Whose word it is: the one that is being solved, one before it, or one to come. */
  readonly of: 'current' | 'earlier' | 'later';
  /** Stands where a word begins. */
  readonly number: number | null;
}

/** The board as it looks while the word at `current` is being solved. Words to come show nothing but their places. */
export function buildWordCrossCells(
  words: readonly WordCrossExercise[],
  current: number,
  entered: (index: number) => readonly string[],
): readonly WordCrossCell[] {
  const cells = new Map<string, WordCrossCell>();
  for (const [index, word] of words.entries()) {
    const tiles = index > current ? [] : currentWordCrossAnswer(word, entered(index));
    for (const [place, [row, column]] of cellsOf(word.slot).entries()) {
      const key = `${row} ${column}`;
      const before = cells.get(key);
      const tile = tiles[place] ?? null;
      const isOwn = index === current && !word.slot.fixed.has(place);
      cells.set(key, {
        row,
        column,
        letter: word.tiles.find(({ id }) => id === tile)?.text ?? before?.letter ?? null,
        tile: isOwn ? tile : (before?.tile ?? null),
        of: index === current ? 'current' : (before?.of ?? (index < current ? 'earlier' : 'later')),
        number: place === 0 ? index + 1 : (before?.number ?? null),
      });
    }
  }
  return [...cells.values()];
}
