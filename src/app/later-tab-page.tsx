import { useText } from '../l10n/use-text';
import { MainTabPageFrame, type MainTab } from '../ui/main-tab-frame';
import { usePages } from '../ui/pages';
import { EmptyStateView } from '../ui/state-views';

/** A main page whose content comes later: it says so, and leads back to the books. */
export function LaterTabPage({ tab }: { readonly tab: MainTab }) {
  const text = useText();
  const pages = usePages();
  return (
    <MainTabPageFrame tab={tab} title={text.shell[tab]}>
      <EmptyStateView
        icon={tab}
        message={text.shell.notAvailableYet}
        actionLabel={text.bookshelf.backToBookshelf}
        onAction={() => pages.go('bookshelf')}
      />
    </MainTabPageFrame>
  );
}
