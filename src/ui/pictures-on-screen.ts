export const picturesOnScreen = (page: ParentNode): readonly HTMLImageElement[] =>
  [...page.querySelectorAll('img')].filter((picture) => {
    const { top, bottom } = picture.getBoundingClientRect();
    return bottom > 0 && top < innerHeight;
  });

/** Whether one of them is still on its way. What nobody sees yet would hold it up. */
export const isPictureComing = (): boolean => picturesOnScreen(document).some(({ complete }) => !complete);
