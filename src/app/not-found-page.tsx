import { useText } from '../l10n/use-text';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { EmptyStateView } from '../ui/state-views';

/** For an address that leads nowhere. */
export function NotFoundPage() {
  const text = useText();
  const pages = usePages();
  return (
    <PageFrame title="">
      <EmptyStateView
        icon="bookshelf"
        message={text.shell.noSuchPage}
        actionLabel={text.bookshelf.backToBookshelf}
        onAction={() => pages.go('bookshelf')}
      />
    </PageFrame>
  );
}
