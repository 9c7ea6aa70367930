import { delay } from '../base/timing';

/** In pixels: lower than any keyboard, and higher than the bars that browsers show and hide. */
const leastKeyboard = 120;

/** Two fingers may have enlarged the page a little, which nobody notices. */
function isCovered({ height, scale }: VisualViewport): boolean {
  return scale < 1.05 && innerHeight - height > leastKeyboard;
}

/** Whether a phone's keyboard lies over the page. */
export const isKeyboardShown = (): boolean => window.visualViewport !== null && isCovered(window.visualViewport);

/** The `ref` of a page with a field to write in. The page takes the part of the window that a phone's keyboard leaves free. */
export function aboveKeyboard(page: HTMLElement | null): (() => void) | undefined {
  const { visualViewport: viewport } = window;
  if (!page || !viewport) return undefined;
  const fit = () => {
    const covered = isCovered(viewport);
    page.style.height = covered ? `${viewport.height}px` : '';
    page.style.translate = covered ? `0 ${viewport.offsetTop}px` : '';
  };
  viewport.addEventListener('resize', fit);
  viewport.addEventListener('scroll', fit);
  return () => {
    viewport.removeEventListener('resize', fit);
    viewport.removeEventListener('scroll', fit);
  };
}

/** Resolves when the keyboard has gone, or after a moment. */
export async function keyboardGone(): Promise<void> {
  for (let frame = 0; frame < 18 && isKeyboardShown(); frame += 1) await delay(16);
}
