import { base64 } from '../../base/bytes';
import { readFirstScreen, type FirstScreens } from '../../platform/first-screens';
import { picturesOnScreen } from '../../ui/pictures-on-screen';
import { addressOf, describeDevice, documents, locationNow, standsWhole } from './this-page';

/** Attributes that don't change the look: names for screen readers and scripts, and addresses. */
const needless = /^(id|for|name|role|title|href|src|loading|tabindex|style|data-testid|aria-(label.*|desc.*|controls))$/;

/** Keeps what `pages` shows for the next start at this address; false while it doesn't stand there whole, at its top. */
export async function keepFirstScreen(
  pages: HTMLElement,
  screens: FirstScreens,
  userId: string,
  still: () => boolean,
): Promise<boolean> {
  const app = document.querySelector('script[type=module]')?.getAttribute('src');
  const seen = picturesOnScreen(pages);
  if (!app || !standsWhole(pages) || seen.length === 0 || !seen.every(isThere)) return false;
  if (document.querySelector('dialog[open]') || [...pages.querySelectorAll('*')].some(({ scrollTop }) => scrollTop > 0))
    return false;
  const place = locationNow();
  const { lang: language, style } = document.documentElement;
  // Not the whole style: it also holds how high the bars are that stand here now, and the next start may have none.
  const font = style.getPropertyValue('--font-locale');
  const made = { userId, app, documents, device: describeDevice(), language, font };
  const copies = new Map<HTMLImageElement, Element>();
  // Messages that are shown only once are missing at the next start, and everything below them stands higher.
  const toldOnce = pages.querySelectorAll<HTMLElement>('[data-once]');
  for (const element of toldOnce) element.style.display = 'none';
  const copy = copyOf(pages, copies);
  for (const element of toldOnce) element.style.removeProperty('display');
  const before = readFirstScreen(place);
  const isSame = before && Object.entries(made).every(([name, value]) => before[name as keyof typeof made] === value);
  if (!copy || (isSame && before.html.replaceAll(/ src="[^"]*"/g, '') === copy.outerHTML)) return true;
  if (!(await fillIn(copies, pages))) return false;
  const sheets = await Promise.all(
    [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]:not([disabled])')].map(async ({ href }) =>
      (await readAgain(href)).text(),
    ),
  );
  const inUse = (css: readonly string[]) => css.map((sheet) => rulesInUse(sheet, copy)).join('');
  const ofPage = Array.from(document.querySelectorAll('style'), ({ textContent }) => textContent);
  // The next release has the same fonts under its own addresses.
  const pageStyles = inUse(ofPage).replaceAll(/@font-face\s*{[^}]*}/g, '');
  await screens.keep(place, { ...made, styles: inUse(sheets), pageStyles, html: copy.outerHTML }, still);
  return true;
}

/** Gives the copies their pictures. While the user scrolls, an old phone has enough to do: false, and there is another try later. */
async function fillIn(copies: ReadonlyMap<HTMLImageElement, Element>, pages: HTMLElement): Promise<boolean> {
  let scrolls = false;
  const scrolled = () => (scrolls = true);
  pages.addEventListener('scroll', scrolled, { capture: true, passive: true });
  for (const [picture, copy] of copies) if (!scrolls) copy.setAttribute('src', await inItsSize(picture));
  pages.removeEventListener('scroll', scrolled, true);
  return !scrolls;
}

/** Copies are made apart from the page: there Chromium never lets go of a picture whose address is taken away, nor of all around it. */
const apart = document.implementation.createHTMLDocument();

const isThere = ({ complete, naturalWidth }: HTMLImageElement) => complete && naturalWidth > 0;

/** The element with all that is seen of it, and a little more, for a user who scrolls at once. */
function copyOf(element: Element, pictures: Map<HTMLImageElement, Element>): Element | null {
  // A button is kept whole: by its words a tap finds it again. Without its end, a sentence would break its lines elsewhere.
  const isFarBelow =
    element.getBoundingClientRect().top > 1.2 * innerHeight && !element.parentElement?.closest('button, [data-words]');
  if (isFarBelow || !element.checkVisibility()) return null;
  const copy = apart.importNode(element);
  if (!(element instanceof SVGElement)) {
    for (const name of element.getAttributeNames()) if (needless.test(name)) copy.removeAttribute(name);
    // The page's content policy refuses HTML with inline styles.
    const style = element.getAttribute('style');
    if (style) copy.setAttribute('data-style', style);
    if (element.matches('button, input, summary')) copy.setAttribute('tabindex', '-1');
    // By this name a tap finds the button again, also with other words on it. Under `data-testid`, scripts would find it twice.
    const name = element.getAttribute('data-testid');
    if (name && element.matches('button, a, label')) copy.setAttribute('data-name', name);
    if (element instanceof HTMLInputElement) copy.toggleAttribute('checked', element.checked);
  }
  if (element instanceof HTMLImageElement && isThere(element)) {
    copy.setAttribute('data-of', addressOf(element));
    pictures.set(element, copy);
  }
  for (const child of element.childNodes) {
    const own = child instanceof Element ? copyOf(child, pictures) : apart.importNode(child);
    if (own) copy.append(own);
  }
  return copy;
}

/**
 * The few rules that the page uses, of many hundred: an old phone would need longer to read all of them than for the page
 * itself. They are picked from the text, because a browser can't always write out again what it has parsed.
 */
function rulesInUse(css: string, page: Element): string {
  let found = '';
  for (let start = 0, depth = 0, at = 0; at < css.length; at += 1) {
    if (css[at] === '{') depth += 1;
    if (css[at] !== '}' || (depth -= 1) > 0) continue;
    const rule = css.slice(start, at + 1);
    const selector = rule.slice(0, rule.indexOf('{'));
    if (/^\s*@(media|supports|container|layer)/.test(selector)) {
      found += `${selector}{${rulesInUse(rule.slice(selector.length + 1, -1), page)}}`;
    } else if (selector.includes('@') ? !selector.includes('keyframes') : isInUse(selector, page)) found += rule;
    start = at + 1;
  }
  return found;
}

/** Rules for states such as `:active` count as used, because a button that is pressed must look so. */
function isInUse(selector: string, page: Element): boolean {
  try {
    return page.querySelector(selector.replaceAll(/::?[a-z-]+(\([^()]*\))?/g, '')) !== null;
  } catch {
    return true;
  }
}

async function readAgain(address: string): Promise<Response> {
  const answer = await fetch(address, { cache: 'force-cache' });
  if (!answer.ok) throw new Error(`Answer ${answer.status}`);
  return answer;
}

/**
 * The picture in the size in which the screen shows it, because a smaller one appears sooner. It is read and written apart
 * from the page: an element would stop the page for a third of a second on an old phone.
 */
async function inItsSize(picture: HTMLImageElement): Promise<string> {
  const { naturalWidth, naturalHeight, currentSrc } = picture;
  const place = picture.getBoundingClientRect();
  const scale = Math.min(1, Math.max(place.width / naturalWidth, place.height / naturalHeight) * devicePixelRatio);
  const [width, height] = [Math.ceil(naturalWidth * scale), Math.ceil(naturalHeight * scale)];
  const whole = await (await readAgain(currentSrc)).blob();
  const scaled = await createImageBitmap(whole, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' });
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No room to scale a picture');
  // What is transparent would turn black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.drawImage(scaled, 0, 0);
  scaled.close();
  const kept = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 });
  // Some phones keep the memory of a canvas for minutes otherwise.
  canvas.width = 0;
  return `data:${kept.type};base64,${base64(new Uint8Array(await kept.arrayBuffer()))}`;
}
