import { useCallback, useEffect, useRef } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { useText } from '../l10n/use-text';
import type { Lifecycle } from '../platform/lifecycle';
import { appTitleForLocale } from '../ui/locale-look';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { useStore } from '../ui/use-store';
import { BookshelfList } from './bookshelf-list';
import { BookshelfMessageView } from './bookshelf-message-view';
import type { BookshelfService } from './bookshelf-service';
import { BookshelfSkeleton } from './bookshelf-skeleton';
import { ContentLanguageChoiceView, isContentLocaleError } from './content-language-choice-view';
import { hasSignedCoverUrl, keepCoversFresh } from './cover-refresh';
import { fennostradaLevels } from './reading-level';

interface BookshelfPageProps {
  readonly bookshelf: BookshelfService;
  readonly signedIn: boolean;
  readonly lifecycle: Lifecycle;
  /** The name of the level at which the list opens; with any other text it opens at its top. */
  readonly level?: string | null;
  /** Another number on the same page loads the books anew. */
  readonly reloadToken?: number | undefined;
}

/** The first thing a child sees: all books, by level. */
export function BookshelfPage({ bookshelf, signedIn, lifecycle, level, reloadToken }: BookshelfPageProps) {
  const text = useText();
  const scroller = useRef<HTMLDivElement>(null);
  const { preference } = bookshelf;
  const localeKey = useStore(preference.state, () => preference.contentLocaleKey());
  const shelf = useStore(bookshelf.shelf);
  const { books, failure, loading } = shelf;

  const reload = useCallback(() => void bookshelf.load(signedIn), [bookshelf, signedIn]);
  useEffect(() => void bookshelf.lookAgain(signedIn), [bookshelf, signedIn, localeKey]);
  useEffect(() => {
    if (reloadToken !== undefined) reload();
  }, [reload, reloadToken]);
  useEffect(
    () => (!loading && books && hasSignedCoverUrl(books) ? keepCoversFresh(lifecycle, reload) : undefined),
    [loading, books, lifecycle, reload],
  );

  const content = () => {
    if (isContentLocaleError(failure))
      return <ContentLanguageChoiceView error={failure} preference={preference} onRetry={reload} />;
    if (books?.length) {
      return (
        <BookshelfList
          {...shelf}
          books={books}
          signedIn={signedIn}
          preference={preference}
          scroller={scroller}
          openAt={fennostradaLevels.find((name) => name === level)}
          onReload={reload}
        />
      );
    }
    if (books) return <BookshelfMessageView title={text.bookshelf.booksOnTheWay} message={text.bookshelf.firstBookNote} />;
    if (failure === null) return <BookshelfSkeleton />;
    return (
      <BookshelfMessageView
        icon="offline"
        title={text.bookshelf.loadFailed}
        message={describeErrorForUser(failure)}
        onRetry={reload}
        busy={loading}
      />
    );
  };

  return (
    <MainTabPageFrame tab="bookshelf" title={appTitleForLocale(text.locale)} scrollerRef={scroller}>
      {content()}
    </MainTabPageFrame>
  );
}
