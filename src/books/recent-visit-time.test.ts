import { expect, test } from 'vitest';
import { readTexts } from '../l10n/texts';
import { recentVisitTimeText } from './recent-visit-time';

test.each([
  ['2026-05-03T00:29:30', 'Visited just now'],
  ['2026-05-02T23:31:00', '59 minutes ago'],
  ['2026-05-02T22:00:00', 'Visited yesterday'],
  // A clock that was set back.
  ['2026-05-03T08:00:00', 'Visited today'],
  ['2026-05-01T12:00:00', 'Visited May 1'],
  ['2025-12-31T12:00:00', 'Visited Dec 31, 2025'],
])('half an hour after midnight, a visit at %s reads "%s"', async (visitedAt, expected) => {
  expect(recentVisitTimeText(new Date(visitedAt), await readTexts('en'), new Date('2026-05-03T00:30:00'))).toBe(expected);
});
