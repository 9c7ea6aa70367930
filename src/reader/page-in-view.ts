/** The place on the screen where a child reads, as a part of its height. */
const readingLine = 0.35;

interface Box {
  readonly top: number;
  readonly bottom: number;
}

export interface PagesInView {
  /** The page that is being read. */
  readonly index: number;
  /** The pages that can be seen, from first to last. */
  readonly first: number;
  readonly last: number;
}

/** Which of these boxes, in order down the screen, lies at the reading line; else the nearest, the upper one on a tie. */
export function boxAtReadingLine(boxes: readonly Box[], viewport: Box): number {
  const line = viewport.top + readingLine * (viewport.bottom - viewport.top);
  const distances = boxes.map(({ top, bottom }) => Math.max(top - line, line - bottom, 0));
  return distances.indexOf(Math.min(...distances));
}

/** `atStart` and `atEnd`: the list can be scrolled no further, so its outermost page is meant. */
export function pagesInView(boxes: readonly Box[], viewport: Box, atStart: boolean, atEnd: boolean): PagesInView {
  const seen = boxes.flatMap(({ top, bottom }, index) => (bottom > viewport.top && top < viewport.bottom ? [index] : []));
  const index = atStart ? 0 : atEnd ? boxes.length - 1 : boxAtReadingLine(boxes, viewport);
  return { index, first: seen[0] ?? index, last: seen.at(-1) ?? index };
}
