import { Activity, useEffect, useMemo, useRef } from 'react';
import { AskView } from '../ui/ask';
import { PagesContext, type Pages } from '../ui/pages';
import { classes } from '../ui/classes';
import { useStore } from '../ui/use-store';
import { PageBoundary } from './page-boundary';
import type { PageEntry, PageStack } from './page-stack';
import styles from './page-view.module.css';
import { prepareRoute, renderRoute } from './routes';
import type { Services } from './services';

/** The pages as they lie on one another. Only the one on top is seen; those below keep their state. */
export function PageStackView({ stack, services }: { readonly stack: PageStack; readonly services: Services }) {
  const entries = useStore(stack.stack);
  return (
    <div className={styles.stack}>
      {entries.map((entry, depth) => (
        <Activity key={entry.id} mode={depth === entries.length - 1 ? 'visible' : 'hidden'}>
          <PageView entry={entry} depth={depth} onTop={depth === entries.length - 1} stack={stack} services={services} />
        </Activity>
      ))}
    </div>
  );
}

interface PageViewProps {
  readonly entry: PageEntry;
  readonly depth: number;
  readonly onTop: boolean;
  readonly stack: PageStack;
  readonly services: Services;
}

function PageView({ entry: { id, location, extra }, depth, onTop, stack, services }: PageViewProps) {
  const pages = useMemo(() => pagesOf(id, depth > 0, onTop, stack, services), [id, depth, onTop, stack, services]);
  const element = useRef<HTMLDivElement>(null);
  const lastFocus = useRef<Element | null>(null);

  // Whoever goes back by keyboard stands again where they left; a page that is new begins at its top.
  useEffect(() => {
    const page = element.current;
    if (!page) return undefined;
    const { current: last } = lastFocus;
    if (last instanceof HTMLElement && last.isConnected) last.focus({ preventScroll: true });
    else if (!page.contains(document.activeElement)) page.focus({ preventScroll: true });
    const remember = (event: FocusEvent) => (lastFocus.current = event.target as Element);
    page.addEventListener('focusin', remember);
    return () => page.removeEventListener('focusin', remember);
  }, []);

  return (
    <PagesContext value={pages}>
      <div ref={element} className={classes(styles.page, depth > 0 && styles.pushed)} tabIndex={-1}>
        <AskView>
          <PageBoundary>{renderRoute(location, extra, services)}</PageBoundary>
        </AskView>
      </div>
    </PagesContext>
  );
}

function pagesOf(id: string, canPop: boolean, onTop: boolean, stack: PageStack, services: Services): Pages {
  return {
    canPop,
    onTop,
    go: (location, extra) => stack.go(location, extra),
    push: (location, extra) => stack.push(location, extra),
    prepare: (location) => prepareRoute(location, services),
    close: (value) => stack.close(id, value),
    back: (otherwise = '/') => stack.back(id, otherwise),
    replace: (location) => stack.replace(id, location),
    guard: (mayLeave) => stack.guard(id, mayLeave),
  };
}
