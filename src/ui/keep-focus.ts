/** Where everything stood that has left the page. */
const places = new WeakMap<Node, { readonly parent: Element; readonly before: Element | null }>();

/**
 * The focus is never lost. When the control that has it goes away, is disabled or hides in something with `data-away`, what
 * has come in its place takes it, or else the nearest surroundings: a screen reader reads them, and the Tab key goes on from
 * there.
 */
export function keepFocus(): void {
  let last: EventTarget | null = null;
  addEventListener('focusin', ({ target }) => (last = target));
  new MutationObserver((changes) => {
    let lost: Element | null | undefined = document.activeElement?.closest(':disabled, [data-away]')?.parentElement;
    for (const { target, previousSibling, removedNodes } of changes) {
      for (const node of removedNodes) {
        places.set(node, { parent: target as Element, before: previousSibling as Element | null });
        // What was only moved has lost the focus, too.
        if (document.activeElement === document.body && last instanceof Element && node.contains(last)) lost = last;
      }
    }
    if (lost) focusPlaceOf(lost);
  }).observe(document.documentElement, { childList: true, subtree: true, attributeFilter: ['disabled', 'data-away'] });
}

/** Gives the focus to an element, or to its place when it has gone. */
export function focusPlaceOf(element: Element): void {
  let place: Element | null = element;
  while (place && !place.isConnected) place = heirOf(place.getRootNode());
  // A whole page is told by its heading.
  while (place && !takeFocus(place.querySelector('h1') ?? place)) place = place.parentElement;
}

/** Gives the focus also to what isn't a control. The page stays where it is scrolled. */
export function takeFocus(element: Element | null | undefined): boolean {
  if (!(element instanceof HTMLElement)) return false;
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
  return document.activeElement === element;
}

/** What stands now where this stood, or around it. Another control isn't taken: the next press wasn't meant for it. */
function heirOf(gone: Node): Element | null {
  const place = places.get(gone);
  // The next page takes the focus itself.
  if (!place || place.parent.matches('[data-pages]')) return null;
  const { parent, before } = place;
  if (before && before.parentNode !== parent) return heirOf(before);
  const next = before ? before.nextElementSibling : parent.firstElementChild;
  return next?.textContent && !next.matches('button, a, input, select, textarea') ? next : parent;
}
