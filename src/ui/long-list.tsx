import { memo, startTransition, useEffect, useLayoutEffect, useRef, useState, type CSSProperties, type ReactNode } from 'react';

/** Fills whole lines of one, two, three or four. */
const itemsOfPart = 12;

interface LongListProps<Item> {
  readonly items: readonly Item[];
  readonly keyOf: (item: Item) => string;
  readonly draw: (item: Item) => ReactNode;
  /** For each part. Its style sheet keeps the place of a part that is `:empty`; `--height` is the height that it had. */
  readonly className: string | undefined;
}

/** A list of thousands in a page that scrolls. Its parts are drawn only while they are near the screen. */
export function LongList<Item>({ items, ...rest }: LongListProps<Item>) {
  return Array.from({ length: Math.ceil(items.length / itemsOfPart) }, (_, index) => (
    <Part key={index} items={items.slice(index * itemsOfPart, (index + 1) * itemsOfPart)} first={index === 0} {...rest} />
  ));
}

interface PartProps<Item> extends LongListProps<Item> {
  /** Drawn at once, because the user is likely to see it first. */
  readonly first: boolean;
}

function PartView<Item>({ items, keyOf, draw, className, first }: PartProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const [{ near, height }, setPlace] = useState<{ readonly near: boolean; readonly height?: number }>({ near: first });
  useLayoutEffect(() => {
    if (!first && list.current && list.current.getBoundingClientRect().top < innerHeight) setPlace({ near: true });
  }, [first]);
  useEffect(() => {
    if (!list.current) return undefined;
    const observer = new IntersectionObserver(
      (entries) => {
        const last = entries.at(-1);
        // What has the focus stays, however far the user scrolls.
        if (!last || last.target.contains(document.activeElement)) return;
        startTransition(() => setPlace({ near: last.isIntersecting, height: last.boundingClientRect.height }));
      },
      { root: list.current.closest('main'), rootMargin: '250% 0%' },
    );
    observer.observe(list.current);
    return () => observer.disconnect();
  }, []);
  const isWhole = items.length === itemsOfPart;
  return (
    <ul ref={list} className={className} style={{ '--height': height && `${height}px` } as CSSProperties}>
      {(near || !isWhole) && items.map((item) => <li key={keyOf(item)}>{near && draw(item)}</li>)}
    </ul>
  );
}

const Part = memo(
  PartView,
  ({ items: before, ...one }, { items, ...other }) =>
    one.draw === other.draw && items.length === before.length && items.every((item, index) => item === before[index]),
) as typeof PartView;
