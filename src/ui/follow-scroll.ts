/** Milliseconds between two looks: a list that moves has no time for one in each frame. */
const pace = 150;

/** Looks at a list now, some times a second while it scrolls, and where it comes to rest. Returns the function that ends it. */
export function followScroll(list: Element, look: () => void): () => void {
  let timer = 0;
  let lastLook = -pace;
  const lookSoon = () => {
    timer ||= window.setTimeout(
      () => {
        timer = 0;
        lastLook = performance.now();
        look();
      },
      lastLook + pace - performance.now(),
    );
  };
  lookSoon();
  list.addEventListener('scroll', lookSoon, { passive: true });
  return () => {
    clearTimeout(timer);
    list.removeEventListener('scroll', lookSoon);
  };
}
