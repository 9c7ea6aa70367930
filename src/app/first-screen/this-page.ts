/** The address under which a page is kept: a book stands at its first page, whether or not the address says so. */
export const locationNow = (): string => location.pathname + location.search.replace(/^\?section=reader&page=1$/, '');

/** On another screen or in another language a page looks different. */
export const describeDevice = (): string => [devicePixelRatio, ...navigator.languages].join();

/** The outer size, because it is known before any layout. Now and then a new page has none yet. */
export const sizeOfWindow = (): string => (outerWidth > 0 ? `${outerWidth}x${outerHeight}` : '');

/** Whether a page is there with its content. What stands in for something that is on its way carries a mark. */
export const standsWhole = (page: ParentNode): boolean =>
  page.childElementCount > 0 && ![...page.querySelectorAll('[data-waiting]')].some((place) => place.checkVisibility());

export const picturesOnScreen = (page: ParentNode): readonly HTMLImageElement[] =>
  [...page.querySelectorAll('img')].filter((picture) => {
    const { top, bottom } = picture.getBoundingClientRect();
    return bottom > 0 && top < innerHeight;
  });
