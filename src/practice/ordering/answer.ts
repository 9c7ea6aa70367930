import type { ExerciseOption } from '../question';
import type { WayToAnswer } from '../submission';
import { arrangementOf, withTile } from '../tiles/arrangement';

/** All pieces in a row. A child taps them in the order of the sentence: those that were tapped stand first. */
export interface Order {
  readonly pieces: readonly string[];
  readonly tapped: number;
}

export function ordering(options: readonly ExerciseOption[]): WayToAnswer<Order> {
  return {
    empty: { pieces: options.map(({ id }) => id), tapped: 0 },
    sent: ({ pieces }) => pieces,
    restored: (sent) => {
      const pieces = arrangementOf(options, sent);
      return pieces && { pieces, tapped: pieces.length };
    },
  };
}

/** The next free place for a piece; a second tap takes it back. */
export function tapPiece({ pieces, tapped }: Order, piece: string): Order {
  const isTapped = pieces.indexOf(piece) < tapped;
  if (isTapped) return { pieces: withTile(pieces, piece, tapped - 1), tapped: tapped - 1 };
  return { pieces: withTile(pieces, piece, tapped), tapped: tapped + 1 };
}

export function reorderOrderingAnswer({ pieces, tapped }: Order, piece: string, place: number): Order {
  const to = Math.min(Math.max(place, 0), pieces.length - 1);
  const moved = Number(to < tapped) - Number(pieces.indexOf(piece) < tapped);
  return { pieces: withTile(pieces, piece, to), tapped: tapped + moved };
}
