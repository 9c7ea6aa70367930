import type { AnswerValue } from '../attempt';
import type { ExerciseOption } from '../question';

/** The list with this tile at a place, or at its end; the others close up. */
export function withTile(tiles: readonly string[], tile: string, place = tiles.length): readonly string[] {
  return withoutTile(tiles, tile).toSpliced(place, 0, tile);
}

export function withoutTile(tiles: readonly string[], tile: string): readonly string[] {
  return tiles.filter((other) => other !== tile);
}

/** An answer that names so many of these tiles, each once; null for any other. */
export function arrangementOf(
  tiles: readonly ExerciseOption[],
  sent: AnswerValue | null,
  count = tiles.length,
): readonly string[] | null {
  if (!Array.isArray(sent)) return null;
  const named = tiles.filter(({ id }) => sent.includes(id));
  return sent.length === count && named.length === count ? (sent as readonly string[]) : null;
}

/** The texts of an answer's tiles, in its order. */
export function textsOfTiles(tiles: readonly ExerciseOption[], sent: AnswerValue): readonly string[] | null {
  if (!Array.isArray(sent)) return null;
  return sent.flatMap((id: unknown) => tiles.find((tile) => tile.id === id)?.text ?? []);
}
