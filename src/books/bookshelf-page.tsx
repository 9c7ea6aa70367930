import { useCallback, useEffect, useRef } from 'react';
import { useText } from '../l10n/use-text';
import type { Lifecycle } from '../platform/lifecycle';
import { appTitleForLocale } from '../ui/locale-look';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import { BookshelfList } from './bookshelf-list';
import type { BookshelfService } from './bookshelf-service';
import { BookshelfSkeleton } from './bookshelf-skeleton';
import { ContentLoadView } from './content-load-view';
import { hasSignedCoverUrl, scheduleSignedCoverRefresh } from './cover-refresh';
import { fennostradaLevels } from './reading-level';

interface BookshelfPageProps {
  readonly bookshelf: BookshelfService;
  readonly signedIn: boolean;
  readonly lifecycle: Lifecycle;
  /** The name of the level at which the list opens; with any other text it opens at its top. */
  readonly level?: string | null;
  /** Another number on the same page loads the books again. */
  readonly reloadToken?: number | undefined;
}

/** The first thing a child sees: all books, by level. */
export function BookshelfPage({ bookshelf, signedIn, lifecycle, level, reloadToken }: BookshelfPageProps) {
  const text = useText();
  const scroller = useRef<HTMLDivElement>(null);
  const signedCovers = useStore(bookshelf.books.state, ({ content, loading }) => !loading && hasSignedCoverUrl(content ?? []));

  const reloadBookshelf = useCallback(() => void bookshelf.loadBookshelf(), [bookshelf]);
  useEffect(() => bookshelf.books.follow(), [bookshelf]);
  useEffect(() => void bookshelf.lookAgain(), [bookshelf]);
  useEffect(() => {
    if (reloadToken !== undefined) reloadBookshelf();
  }, [reloadBookshelf, reloadToken]);
  useEffect(
    () => (signedCovers ? scheduleSignedCoverRefresh(lifecycle, bookshelf.age, reloadBookshelf) : undefined),
    [signedCovers, lifecycle, bookshelf, reloadBookshelf],
  );

  return (
    <MainTabPageFrame
      bleed
      tab="bookshelf"
      title={appTitleForLocale(text.locale)}
      scrollerRef={scroller}
      scrollerTestId="fennostrada-bookshelf-scroll-viewport"
    >
      <ContentLoadView loader={bookshelf.books} waiting={<BookshelfSkeleton />} title={text.bookshelf.loadFailed}>
        {(books) =>
          books.length > 0 ? (
            <BookshelfList
              {...{ books, bookshelf, signedIn, scroller }}
              openAt={fennostradaLevels.find((name) => name === level)}
              onReload={reloadBookshelf}
            />
          ) : (
            <EmptyStateView icon="bookshelf" title={text.bookshelf.booksOnTheWay} message={text.bookshelf.firstBookNote} />
          )
        }
      </ContentLoadView>
    </MainTabPageFrame>
  );
}
