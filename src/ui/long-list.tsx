import { memo, startTransition, useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react';

/** Items come and go in parts. It fills whole lines of one, two, three or four. */
const part = 12;

/** Parts are there before they are seen, this many pixels ahead. */
const ahead = 1_600;

/** What is drawn of a list, and how much room the rest takes above and below. */
interface Window {
  readonly from: number;
  readonly to: number;
  readonly above: number;
  readonly below: number;
}

interface LongListProps<Item> {
  readonly items: readonly Item[];
  readonly keyOf: (item: Item) => string;
  readonly draw: (item: Item) => ReactNode;
  readonly className: string | undefined;
}

function LongListView<Item>({ items, keyOf, draw, className }: LongListProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  /** Of each part, in pixels, once it was drawn. */
  const heights = useRef<number[]>([]);
  const [{ from, to, above, below }, setWindow] = useState<Window>({ from: 0, to: 2, above: 0, below: 0 });
  const parts = Math.ceil(items.length / part);

  const measure = useEffectEvent(() => {
    const element = list.current;
    if (!element) return;
    const starts = [...element.children].filter((_, index) => index % part === 0).map((item) => item.getBoundingClientRect().top);
    const end = element.getBoundingClientRect().bottom - below;
    starts.forEach((start, index) => (heights.current[from + index] = (starts[index + 1] ?? end) - start));
  });
  const look = useEffectEvent(() => {
    const scroller = list.current?.closest('main');
    if (!list.current || !scroller) return;
    const start = list.current.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
    const next = windowAt(heights.current, parts, -start, scroller.clientHeight);
    setWindow((window) => (isSameWindow(window, next) ? window : next));
  });

  // A shorter list may have ended above what was looked at.
  useLayoutEffect(() => look(), [parts]);
  useEffect(() => {
    const scroller = list.current?.closest('main');
    const later = () => startTransition(look);
    const sizes = new ResizeObserver(() => {
      measure();
      look();
    });
    if (list.current) sizes.observe(list.current);
    scroller?.addEventListener('scroll', later, { passive: true });
    return () => {
      sizes.disconnect();
      scroller?.removeEventListener('scroll', later);
    };
  }, []);

  return (
    <ul ref={list} className={className} style={{ paddingTop: above, paddingBottom: below }}>
      {items.slice(from * part, to * part).map((item) => (
        <li key={keyOf(item)}>{draw(item)}</li>
      ))}
    </ul>
  );
}

function windowAt(heights: readonly number[], parts: number, top: number, height: number): Window {
  const known = heights.filter(Boolean);
  const usual = known.reduce((sum, one) => sum + one, 0) / (known.length || 1);
  const window = { from: 0, to: 0, above: 0, below: 0 };
  let position = 0;
  for (let index = 0; index < parts; index += 1) {
    const size = heights[index] ?? usual;
    if (position + size < top - ahead && index < parts - 1) {
      window.from = index + 1;
      window.above += size;
    } else if (position > top + height + ahead && index > window.from) window.below += size;
    else window.to = index + 1;
    position += size;
  }
  return window;
}

const isSameWindow = (one: Window, other: Window) =>
  one.from === other.from && one.to === other.to && one.above === other.above && one.below === other.below;

/** A list of thousands in a page that scrolls: only what is near the screen is drawn, and the rest keeps its height. */
export const LongList = memo(
  LongListView,
  ({ items: before, ...one }, { items, ...other }) =>
    one.draw === other.draw && items.length === before.length && items.every((item, index) => item === before[index]),
) as typeof LongListView;
