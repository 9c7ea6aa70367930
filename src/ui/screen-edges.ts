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

function reserveEdge(element: HTMLElement, token: string, height: () => number): () => void {
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => style.setProperty(token, `${height()}px`));
  observer.observe(element);
  return () => {
    observer.disconnect();
    style.removeProperty(token);
  };
}
