import { expect, test } from 'vitest';
import { pagesInView } from './page-in-view';

const viewport = { top: 0, bottom: 1000 };
const pages = (...edges: number[]) => edges.slice(1).map((bottom, index) => ({ top: edges[index] ?? 0, bottom }));

test.each([
  ['the page at the reading line', pages(-300, 349, 900, 1500), false, false, { index: 1, first: 0, last: 2 }],
  ['the first page at the top, however short it is', pages(0, 200, 1500), true, false, { index: 0, first: 0, last: 1 }],
  ['the last page at the end, however short it is', pages(-900, 800, 1000), false, true, { index: 1, first: 0, last: 1 }],
  [
    'the nearer page when the line falls between two',
    [
      { top: 0, bottom: 340 },
      { top: 370, bottom: 900 },
    ],
    false,
    false,
    { index: 0, first: 0, last: 1 },
  ],
])('%s is the current one', (_, boxes, atStart, atEnd, expected) => {
  expect(pagesInView(boxes, viewport, atStart, atEnd)).toEqual(expected);
});
