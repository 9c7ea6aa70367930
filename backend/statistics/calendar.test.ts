import { expect, test } from 'vitest';
import { streaksOf } from './calendar';

test.each([
  ['nothing yet', [], 0, 0],
  ['today alone', ['05-10'], 1, 1],
  ['a row up to yesterday goes on: today isn’t over', ['05-07', '05-08', '05-09'], 3, 3],
  ['a row that ended the day before yesterday is over', ['05-07', '05-08'], 0, 2],
  ['the longest lies in the past, over the end of a month', ['04-29', '04-30', '05-01', '05-09', '05-10'], 2, 3],
])('%s', (_case, days, current, longest) => {
  const active = new Set(days.map((day) => `2027-${day}`));
  expect(streaksOf(active, '2027-05-10')).toEqual({ current, longest });
});
