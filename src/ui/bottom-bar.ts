/**
 * The `ref` of a bar on the lower edge of the screen: messages stand on it instead of covering it. A bar
 * that stands at the side on wide screens may keep it.
 */
export function carryMessages(bar: HTMLElement): () => void {
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => {
    const lies = bar.offsetWidth > bar.offsetHeight;
    style.setProperty('--bottom-bar', `${lies ? bar.offsetHeight : 0}px`);
  });
  observer.observe(bar);
  return () => {
    observer.disconnect();
    style.removeProperty('--bottom-bar');
  };
}
