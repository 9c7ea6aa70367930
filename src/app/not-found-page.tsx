/*
 * Drawn where `findPage` finds nothing for a location; the title is only spoken, the view below it
 * shows.
 */
import { useText } from '../l10n/use-text';
import { PageFrame } from '../ui/page-frame';
import { SpokenOnly } from '../ui/spoken-only';
import { NoSuchPageView } from '../ui/state-views';

export function NotFoundPage() {
  const { shell } = useText();
  return (
    <PageFrame title={<SpokenOnly>{shell.noSuchPage}</SpokenOnly>}>
      <NoSuchPageView />
    </PageFrame>
  );
}
