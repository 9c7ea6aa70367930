/** Milliseconds between two looks: a list that moves has no time for one in each frame, and none in its first. */
const pace = 150;

/** Looks at a list now, some times a second while it scrolls, and where it comes to rest. Returns the function that ends it. */
export function followScroll(list: Element, look: () => void): () => void {
  let timer = 0;
  const lookIn = (wait: number) => {
    timer ||= window.setTimeout(() => {
      timer = 0;
      look();
    }, wait);
  };
  const onScroll = () => lookIn(pace);
  lookIn(0);
  list.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    clearTimeout(timer);
    list.removeEventListener('scroll', onScroll);
  };
}
