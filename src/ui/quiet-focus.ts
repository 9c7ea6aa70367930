/**
 * Safari draws a ring around whatever has got the focus after a tap, such as the first button of each dialog. The ring is for
 * those who work by keys.
 */
export function quietFocusAfterTaps(): void {
  const { dataset } = document.documentElement;
  addEventListener('pointerdown', () => (dataset['tapped'] = ''), true);
  addEventListener('keydown', () => delete dataset['tapped'], true);
}
