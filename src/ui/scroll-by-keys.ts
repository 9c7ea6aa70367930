import { takeFocus } from './keep-focus';

const scrolling = /^((Page|Arrow)(Up|Down)|Home|End| )$/;

/** Keys scroll only what holds the focus. From the bar of a page or sheet, this leads them to its text. */
export function scrollByKeys(): void {
  addEventListener('keydown', ({ target, key, defaultPrevented, ctrlKey, altKey, metaKey }) => {
    if (!(target instanceof Element) || defaultPrevented || ctrlKey || altKey || metaKey || !scrolling.test(key)) return;
    if (target.matches(key === ' ' ? 'input, select, textarea, button, a' : 'input, select, textarea')) return;
    const places = (target.closest('dialog') ?? document).querySelectorAll('[tabindex="-1"]');
    const texts = [...places].filter(scrolls);
    if (!texts.some((text) => text.contains(target))) texts.some(takeFocus);
  });
}

const scrolls = (place: Element): boolean =>
  place.scrollHeight > place.clientHeight && getComputedStyle(place).overflowY === 'auto';
