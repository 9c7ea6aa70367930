import { Activity, useEffect, useMemo, useRef, useState, type ReactNode } from 'react';
import type { Observable } from '../base/store';
import type { FirstScreens } from '../platform/first-screens';
import { locationOf, type AddressName } from '../ui/addresses';
import { AskView } from '../ui/ask';
import { classes } from '../ui/classes';
import { focusPlaceOf, takeFocus } from '../ui/keep-focus';
import { StandIn } from '../ui/later-page';
import { MainTabPageFrame, mainTabDestinations } from '../ui/main-tab-frame';
import { PageMessages } from '../ui/messenger-view';
import { PageBoundary } from '../ui/page-boundary';
import { PageFrame } from '../ui/page-frame';
import { PagesContext, type Pages } from '../ui/pages';
import { useStore } from '../ui/use-store';
import { useFirstScreen } from './first-screen/when-kept';
import { NotFoundPage } from './not-found-page';
import type { PageEntry, PageStack } from './page-stack';
import styles from './page-view.module.css';
import { findPage } from './routes';
import type { OpenHouse } from './session-rooms';

export interface PageStackViewProps {
  readonly stack: PageStack;
  readonly house: Observable<OpenHouse>;
}

/** The pages as they lie on one another. Only the one on top is seen; those below keep their state. */
export function PageStackView({ stack, house, firstScreens }: PageStackViewProps & { firstScreens: FirstScreens }) {
  const entries = useStore(stack.stack);
  // Pages that were there at the start don't slide in.
  const [first] = useState(entries);
  const pages = useFirstScreen(entries, house, firstScreens);
  return (
    <div ref={pages} className={styles.stack} data-pages>
      {entries.map((entry, depth) => (
        <Activity key={entry.id} mode={depth === entries.length - 1 ? 'visible' : 'hidden'}>
          <PageView
            entry={entry}
            pushed={depth > 0 && !first.some(({ id }) => id === entry.id)}
            canPop={depth > 0}
            stack={stack}
            house={house}
          />
        </Activity>
      ))}
    </div>
  );
}

interface PageViewProps extends PageStackViewProps {
  readonly entry: PageEntry;
  readonly pushed: boolean;
  readonly canPop: boolean;
}

function PageView({ entry: { id, location, extra }, pushed, canPop, stack, house }: PageViewProps) {
  // The page keeps the rooms in which it was opened, because later ones belong to another user.
  const [{ pages: roomPages }] = useState(house.get);
  const pages = useMemo(() => pagesFor(id, { canPop, stack, house }), [id, canPop, stack, house]);
  const found = findPage(location, extra, roomPages);
  const element = useRef<HTMLDivElement>(null);
  const lastFocus = useRef<Element | null>(null);

  // On the way back, the keyboard's focus stands where it was left. A new page is told by its heading, which may come late.
  useEffect(() => {
    const page = element.current;
    if (!page) return undefined;
    const tell = () => {
      const heading = page.querySelector('h1');
      // The user may have moved on already.
      const isUsed = page.contains(document.activeElement);
      if (isUsed || (heading?.textContent && takeFocus(heading))) arrival.disconnect();
    };
    // The focus makes the browser lay out the page. Set any sooner, it would have to do so twice.
    const arrival = new MutationObserver(() => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(tell);
    });
    let frame = requestAnimationFrame(() => {
      if (lastFocus.current) return focusPlaceOf(lastFocus.current);
      arrival.observe(page, { childList: true, subtree: true });
      tell();
    });
    const remember = (event: FocusEvent) => (lastFocus.current = event.target as Element);
    page.addEventListener('focusin', remember);
    return () => {
      cancelAnimationFrame(frame);
      arrival.disconnect();
      page.removeEventListener('focusin', remember);
      // A button keeps the focus until the page is drawn without it. A second key would press it again.
      const { activeElement } = document;
      if (activeElement instanceof HTMLElement && page.contains(activeElement)) activeElement.blur();
    };
  }, []);

  return (
    <PagesContext value={pages}>
      <div ref={element} className={classes(styles.page, pushed && styles.pushed)}>
        <PageMessages>
          <AskView>
            <PageBoundary>
              {found ? (
                <StandIn value={standInFor(found.name, canPop)}>{found.page.draw(found.received)}</StandIn>
              ) : (
                <NotFoundPage />
              )}
            </PageBoundary>
          </AskView>
        </PageMessages>
      </div>
    </PagesContext>
  );
}

/** Shows a way back while a page loads, for a user who has tapped the wrong thing, and when it can't be loaded. */
const standInFor = (name: AddressName, canPop: boolean) => (content: ReactNode) => {
  const tab = mainTabDestinations.find((main) => main === name);
  if (tab) {
    return (
      <MainTabPageFrame tab={tab} title="">
        {content}
      </MainTabPageFrame>
    );
  }
  return canPop ? <PageFrame title="">{content}</PageFrame> : content;
};

export function pagesFor(id: string, { canPop, stack, house }: Omit<PageViewProps, 'entry' | 'pushed'>): Pages {
  return {
    canPop,
    get onTop() {
      return stack.stack.get().at(-1)?.id === id;
    },
    closed: stack.closed(id),
    go: (name, ...way) => stack.go(locationOf(name, ...way), way[1]),
    follow: (location) => void stack.follow(location),
    push: (name, ...way) => stack.push(locationOf(name, ...way), way[1]),
    prepare(name, ...way) {
      const found = findPage(locationOf(name, ...way), way[1], house.get().pages);
      found?.page.prepare?.(found.received).catch(() => undefined);
    },
    close: () => stack.close(id),
    back: (otherwise = locationOf('bookshelf')) => stack.back(id, otherwise),
    replace: (name, ...way) => stack.replace(id, locationOf(name, ...way)),
    guard: (mayLeave) => stack.guard(id, mayLeave),
  };
}
