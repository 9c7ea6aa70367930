/**
 * The `ref` of a bar on the lower edge of the screen: messages stand on it instead of covering it. A bar
 * that stands at the side on wide screens may keep it.
 */
export function carryMessages(bar: HTMLElement): () => void {
  return reserveEdge(bar, '--bottom-bar', () => (bar.offsetWidth > bar.offsetHeight ? bar.offsetHeight : 0));
}

/** The `ref` of a strip that lies over the upper edge: pages begin below it, as below a camera. */
export function coverTop(strip: HTMLElement): () => void {
  return reserveEdge(strip, '--safe-top', () => strip.offsetHeight);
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
