import { mixed } from './mixing';

/** A word on the board: its first letter's cell, counted from 0 at the top left. */
export interface Slot {
  readonly word: string;
  readonly row: number;
  readonly column: number;
  readonly down: boolean;
}

export interface Crossword {
  readonly rows: number;
  readonly columns: number;
  /** The first lies across; each later one crosses one before it. */
  readonly slots: readonly Slot[];
}

/** Letters by cell: a field so wide that no board leaves it, in one line. */
type Field = Uint8Array;
const width = 32;
const middle = 16;

const ordersAtMost = 40;
const stepsAtMost = 600;
const waysAtMost = 5;

/**
 * Lays `count` of the words so that they fit into a square of `size` cells and read like a crossword; nothing when that
 * fails. Short searches, each with the words in another order, find one far sooner than a long one does.
 */
export function layCrossword(words: readonly string[], count: number, size: number): Crossword | undefined {
  for (let round = 0; round < ordersAtMost; round++) {
    const slots = search(mixed(words, `${round}`), count, size);
    if (!slots) continue;
    const { top, left, bottom, right } = slots.map(extentOf).reduce(around);
    return {
      rows: bottom - top,
      columns: right - left,
      slots: slots.map((slot) => ({ ...slot, row: slot.row - top, column: slot.column - left })),
    };
  }
  return undefined;
}

function search([first = '', ...others]: readonly string[], count: number, size: number): readonly Slot[] | undefined {
  let steps = 0;
  const extend = (slots: readonly Slot[], field: Field, extent: Extent, left: readonly string[]): readonly Slot[] | undefined => {
    if (slots.length === count) return slots;
    if (++steps > stepsAtMost) return undefined;
    const ways = left
      .flatMap((word) => crossings(word, field, extent))
      .map((slot) => ({ slot, extent: around(extent, extentOf(slot)) }))
      .filter(({ extent: { top, left: from, bottom, right } }) => bottom - top <= size && right - from <= size)
      .sort((a, b) => roomOf(a.extent) - roomOf(b.extent));
    for (const { slot, extent: larger } of ways.slice(0, waysAtMost)) {
      const whole = extend(
        [...slots, slot],
        laid(field, slot),
        larger,
        left.filter((word) => word !== slot.word),
      );
      if (whole) return whole;
    }
    return undefined;
  };
  const start: Slot = { word: first, row: middle, column: middle, down: false };
  return extend([start], laid(new Uint8Array(width * width), start), extentOf(start), others);
}

function laid(field: Field, slot: Slot): Field {
  const next = field.slice();
  const [at, along] = lineOf(slot);
  for (let place = 0; place < slot.word.length; place++) next[at + place * along] = slot.word.charCodeAt(place);
  return next;
}

/** The cell of the first letter, and the way from each letter to the next. */
const lineOf = ({ row, column, down }: Slot): [at: number, along: number] => [row * width + column, down ? width : 1];

/** All places where the word shares a letter with the field and touches nothing else. */
function crossings(word: string, field: Field, { top, left, bottom, right }: Extent): Slot[] {
  const found: Slot[] = [];
  for (let row = top; row < bottom; row++) {
    for (let column = left; column < right; column++) {
      const letter = field[row * width + column];
      if (letter === 0) continue;
      for (let place = 0; place < word.length; place++) {
        if (word.charCodeAt(place) !== letter) continue;
        const across = { word, row, column: column - place, down: false };
        const down = { word, row: row - place, column, down: true };
        if (fits(across, field)) found.push(across);
        if (fits(down, field)) found.push(down);
      }
    }
  }
  return found;
}

function fits(slot: Slot, field: Field): boolean {
  const { word } = slot;
  const [at, along] = lineOf(slot);
  const aside = slot.down ? 1 : width;
  if (field[at - along] || field[at + word.length * along]) return false;
  for (let place = 0; place < word.length; place++) {
    const cell = at + place * along;
    const isCrossing = field[cell] !== 0;
    if (isCrossing && field[cell] !== word.charCodeAt(place)) return false;
    // A letter beside a free cell, or before a crossing, belongs to a word that this one would only touch.
    if (isCrossing ? field[cell - along] || field[cell + along] : field[cell - aside] || field[cell + aside]) return false;
  }
  return true;
}

interface Extent {
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
}

function extentOf({ word, row, column, down }: Slot): Extent {
  return { top: row, left: column, bottom: row + (down ? word.length : 1), right: column + (down ? 1 : word.length) };
}

function around(a: Extent, b: Extent): Extent {
  return {
    top: Math.min(a.top, b.top),
    left: Math.min(a.left, b.left),
    bottom: Math.max(a.bottom, b.bottom),
    right: Math.max(a.right, b.right),
  };
}

/** A narrow board has the larger cells on a phone. */
const roomOf = ({ top, left, bottom, right }: Extent): number => (bottom - top + 6) * (right - left);
