/*
 * Checks how meanings are grouped, ordered and cut for display. `senses` builds its input with the
 * real grouping function, and `read` flattens groups to plain arrays that are easy to compare.
 */
import { expect, test } from 'vitest';
import { firstSenses, groupDefinitionsByPartOfSpeech, shownSenses } from './senses';

/**
 * A `senseOrder` left out becomes 0, so that meaning is ordered by its position in the list.
 */
const senses = (...listed: readonly [partOfSpeech: string, meaning: string, senseOrder?: number][]) =>
  groupDefinitionsByPartOfSpeech(
    listed.map(([partOfSpeech, meaning, senseOrder = 0]) => ({ partOfSpeech, meaning, senseOrder })),
  );
const read = (groups: ReturnType<typeof senses>) =>
  groups.map(({ partOfSpeech, senses: own }) => [partOfSpeech, ...own.map(({ meaning }) => meaning)]);

// In the second case 'unnumbered' stands at position 2 and ties with 'second', numbered 2; the
// stable sort leaves it ahead.
test.each([
  [
    'one group for all spellings of a part of speech, and each meaning once',
    senses(['n.', 'cat'], ['v', 'to cat'], ['noun', ' Cat '], ['名词', '']),
    [
      ['noun', 'cat'],
      ['verb', 'to cat'],
    ],
  ],
  [
    'meanings in the order of the dictionary, those without a number where they stood',
    senses(['n', 'third', 3], ['n', 'first', 1], ['n', 'unnumbered'], ['n', 'second', 2]),
    [['noun', 'first', 'unnumbered', 'second', 'third']],
  ],
  [
    'a kind of word that has no name here among the others',
    senses([' ADJ. ', 'big'], ['determiner', 'the'], ['', 'x']),
    [
      ['adjective', 'big'],
      ['other', 'the', 'x'],
    ],
  ],
])('a word is explained by part of speech: %s', (_, groups, expected) => expect(read(groups)).toEqual(expected));

test('a long entry begins with three parts of speech and two meanings each', () => {
  const groups = senses(['n', 'a'], ['n', 'b'], ['n', 'c'], ['v', 'd'], ['adj', 'e'], ['adv', 'f']);
  expect(read(shownSenses(groups, firstSenses))).toEqual([
    ['noun', 'a', 'b'],
    ['verb', 'd'],
    ['adjective', 'e'],
  ]);
  // Only the noun has more than two meanings, so opening it and all groups gives back everything.
  expect(read(shownSenses(groups, { allGroups: true, open: ['noun'] }))).toEqual(read(groups));
});
