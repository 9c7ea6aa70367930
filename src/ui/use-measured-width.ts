import { useLayoutEffect, useState, type RefCallback } from 'react';

/** The width of an element, for what a container query can't decide. 0 until it is measured. */
export function useMeasuredWidth(): readonly [number, RefCallback<Element>] {
  const [element, setElement] = useState<Element | null>(null);
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    if (!element) return undefined;
    const measure = () => setWidth((before) => element.getBoundingClientRect().width || before);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return [width, setElement];
}
