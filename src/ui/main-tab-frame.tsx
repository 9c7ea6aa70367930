import { createContext, useContext, type ReactNode, type Ref } from 'react';
import { Store, type Observable } from '../base/store';
import { useText } from '../l10n/use-text';
import { BadgeDot } from './badge';
import { Column } from './column';
import { Icon } from './icon';
import styles from './main-tab-frame.module.css';
import { usePages } from './pages';
import { useLowWindow, useZoomedWindow } from './screen';
import { carryMessages } from './screen-edges';
import { SpokenOnly } from './spoken-only';
import { useStore } from './use-store';

/** The five main pages, in their order. */
export const mainTabDestinations = ['bookshelf', 'wordbook', 'dictionary', 'statistics', 'me'] as const;

type AdaptivePageDestination = (typeof mainTabDestinations)[number];

export interface MainTabState {
  /** The statistics tab exists only while the service offers it. */
  readonly statistics: boolean;
  /** Something new waits behind "Me". */
  readonly meTabBadgeVisible: boolean;
}

export const MainTabContext = createContext<Observable<MainTabState>>(new Store({ statistics: false, meTabBadgeVisible: false }));

interface MainTabPageFrameProps {
  readonly tab: AdaptivePageDestination;
  readonly title: ReactNode;
  readonly actions?: ReactNode;
  /** The content reaches both edges and brings its own distances. */
  readonly bleed?: boolean;
  readonly scrollerRef?: Ref<HTMLDivElement>;
  readonly scrollerTestId?: string;
  readonly children: ReactNode;
}

/** A main page: the tabs stand below it on phones and beside it on wide screens. */
export function MainTabPageFrame({
  tab,
  title,
  actions,
  bleed = false,
  scrollerRef,
  scrollerTestId,
  children,
}: MainTabPageFrameProps) {
  const text = useText();
  const pages = usePages();
  const { statistics, meTabBadgeVisible } = useStore(useContext(MainTabContext));
  const visible = mainTabDestinations.filter((name) => name !== 'statistics' || statistics);
  const selected = visible.includes(tab) ? tab : 'wordbook';
  const low = useLowWindow();
  const zoomed = useZoomedWindow();
  const titleScrolls = low || zoomed;
  const heading = <h1 className={styles.title}>{title}</h1>;
  const bar = (
    <header className={styles.bar}>
      <div className={styles.head}>
        {heading}
        {actions}
      </div>
    </header>
  );
  return (
    <div className={styles.frame}>
      {!titleScrolls && bar}
      <main ref={scrollerRef} className={styles.scroller} data-testid={scrollerTestId} tabIndex={-1}>
        {/* In a low window the title scrolls away with the content, or is left out, because the tab names the page. */}
        {titleScrolls && (actions ? bar : <SpokenOnly>{heading}</SpokenOnly>)}
        <div className={styles.content}>{bleed ? children : <Column width="wide">{children}</Column>}</div>
      </main>
      <nav ref={carryMessages} className={styles.tabs}>
        {visible.map((name) => (
          <button
            key={name}
            type="button"
            className={styles.tab}
            aria-current={name === selected ? 'page' : undefined}
            data-testid={`tab-${name}`}
            onClick={() => pages.go(name)}
          >
            <span className={styles.icon}>
              <Icon name={name} selected={name === selected} />
              {name === 'me' && meTabBadgeVisible && (
                <span className={styles.dot}>
                  <BadgeDot diameter={6} />
                </span>
              )}
            </span>
            <span>{text.shell[name]}</span>
            {name === 'me' && meTabBadgeVisible && <SpokenOnly>{text.shell.attentionSpoken}</SpokenOnly>}
          </button>
        ))}
      </nav>
    </div>
  );
}
