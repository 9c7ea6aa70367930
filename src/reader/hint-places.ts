/** How wide and high a hint is, and where it would stand centred under its word. */
export interface Hint {
  readonly centre: number;
  readonly width: number;
  readonly height: number;
}

interface HintPlace {
  readonly left: number;
  readonly top: number;
}

/** Hints side by side keep this distance. Any closer, they would read like one. */
const gap = 16;

/** Where the hints of one line of text stand under it, in their column: side by side, if there is room for that. */
export function placeHints(hints: readonly Hint[], column: number): readonly HintPlace[] {
  const rows: Hint[][] = [];
  for (const hint of hints) {
    const row = rows.at(-1);
    if (row && lengthOf(row) + hint.width <= column) row.push(hint);
    else rows.push([hint]);
  }
  let top = 0;
  return rows.flatMap((row) => {
    const places = placeRow(row, column).map((left) => ({ left, top }));
    top += Math.max(...row.map(({ height }) => height));
    return places;
  });
}

/** What hints side by side take up, with the gap to the next one. */
function lengthOf(hints: readonly Hint[]): number {
  return hints.reduce((length, { width }) => length + width + gap, 0);
}

function placeRow(hints: readonly Hint[], column: number): readonly number[] {
  const offsets = hints.map((_, index) => lengthOf(hints.slice(0, index)));
  // Hints that would print over one another become a group, which moves away from all its words equally far.
  const groups: { readonly begin: number; readonly count: number }[] = [];
  for (const [index, { centre, width }] of hints.entries()) {
    let group = { begin: centre - width / 2 - (offsets[index] ?? 0), count: 1 };
    for (let before = groups.at(-1); before && before.begin > group.begin; before = groups.at(-1)) {
      const count = before.count + group.count;
      group = { begin: (before.begin * before.count + group.begin * group.count) / count, count };
      groups.pop();
    }
    groups.push(group);
  }
  const last = column - lengthOf(hints) + gap;
  const begins = groups.flatMap(({ begin, count }) => Array<number>(count).fill(Math.max(0, Math.min(begin, last))));
  return offsets.map((offset, index) => offset + (begins[index] ?? 0));
}
