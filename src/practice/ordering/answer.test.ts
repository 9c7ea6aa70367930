/*
 * Checks the ordering answer without any view, by running taps and moves on four pieces and
 * comparing the resulting row. The row is written as text, with a bar between tapped and free
 * pieces.
 */
import { expect, test } from 'vitest';
import { reorderOrderingAnswer, ordering, tapPiece, type Order } from './answer';

const options = ['A', 'B', 'C', 'D'].map((id) => ({ id, text: id }));
const { empty, sent, restored } = ordering(options);

const after = (...steps: readonly ((order: Order) => Order)[]) => {
  // Each step gets the order that the one before it returned. Tapping C, A and C again goes from
  // C|ABD to CA|BD and then to A|CBD.
  const { pieces, tapped } = steps.reduce((order, step) => step(order), empty);
  return `${pieces.slice(0, tapped).join('')}|${pieces.slice(tapped).join('')}`;
};
const tap = (piece: string) => (order: Order) => tapPiece(order, piece);
const move = (piece: string, place: number) => (order: Order) => reorderOrderingAnswer(order, piece, place);

test.each([
  ['taps build the sentence from its start', [tap('C'), tap('A')], 'CA|BD'],
  ['the last piece waits for its tap, too', [tap('C'), tap('A'), tap('D')], 'CAD|B'],
  ['a second tap takes a piece back', [tap('C'), tap('A'), tap('C')], 'A|CBD'],
  ['a piece dragged among those in place is in place', [tap('C'), tap('A'), move('D', 1)], 'CDA|B'],
  ['a piece dragged away is free again', [tap('C'), tap('A'), move('C', 3)], 'A|BDC'],
  ['nothing leaves the row', [move('A', -1), move('D', 9)], '|ABCD'],
])('%s', (_, steps, expected) => expect(after(...steps)).toBe(expected));

test('only an answer with every piece once is restored', () => {
  // All pieces are sent, even when none was tapped.
  expect(sent(empty)).toEqual(['A', 'B', 'C', 'D']);
  expect(restored(['D', 'C', 'B', 'A'])).toEqual({ pieces: ['D', 'C', 'B', 'A'], tapped: 4 });
  // In turn: no list, a piece missing, a piece twice, an unknown piece.
  for (const other of ['A', ['A', 'B', 'C'], ['A', 'A', 'B', 'C'], ['A', 'B', 'C', 'E']]) expect(restored(other)).toBeNull();
});
