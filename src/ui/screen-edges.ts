/**
 * The `ref` of a bar on the lower edge of the screen: messages stand on it instead of covering it. A bar
 * that stands at the side on wide screens may keep it.
 */
export function carryMessages(bar: HTMLElement | null): (() => void) | undefined {
  const lyingHeight = ({ offsetWidth, offsetHeight }: HTMLElement) => (offsetWidth > offsetHeight ? offsetHeight : 0);
  return bar ? reserveEdge(bar, '--bottom-bar', () => lyingHeight(bar)) : undefined;
}

/** The `ref` of a strip that lies over the upper edge: pages begin below it, as below a camera. */
export function coverTop(strip: HTMLElement | null): (() => void) | undefined {
  return strip ? reserveEdge(strip, '--safe-top', () => strip.offsetHeight) : undefined;
}

/**
 * The `ref` of a bar that floats over what scrolls in its page. It makes way while somebody scrolls on, and comes
 * back with the first move backwards.
 */
export function makeWay(bar: HTMLElement | null): (() => void) | undefined {
  const page = bar?.parentElement;
  if (!page) return undefined;
  const tops = new WeakMap<HTMLElement, number>();
  let away = 0;
  const scrolled = ({ target: scroller }: Event) => {
    if (!(scroller instanceof HTMLElement) || scroller.scrollHeight <= scroller.clientHeight) return;
    // What lies over the page scrolls by itself.
    if (scroller.closest('dialog')) return;
    const top = Math.max(0, scroller.scrollTop);
    away = Math.min(Math.max(0, away + top - (tops.get(scroller) ?? 0)), top, bar.offsetHeight);
    tops.set(scroller, top);
    bar.style.setProperty('--made-way', `${away}px`);
  };
  page.addEventListener('scroll', scrolled, { capture: true, passive: true });
  const observer = new ResizeObserver(() => page.style.setProperty('--bar-height', `${bar.offsetHeight}px`));
  observer.observe(bar);
  return () => {
    page.removeEventListener('scroll', scrolled, { capture: true });
    observer.disconnect();
    bar.style.removeProperty('--made-way');
  };
}

function reserveEdge(element: HTMLElement, token: string, height: () => number): () => void {
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => style.setProperty(token, `${height()}px`));
  observer.observe(element);
  return () => {
    observer.disconnect();
    style.removeProperty(token);
  };
}
