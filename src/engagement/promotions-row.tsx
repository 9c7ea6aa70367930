/*
 * Draws the entry that leads to the promotions page, marked while the shared signs report a new
 * one.
 */
import { textsOf } from '../l10n/use-text';
import { ListRow } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { NewsPlace } from './notification-coordinator';

const { useText } = textsOf('account');

/** The way to what goes on for families, with a dot until it was seen. */
export function PromotionsRow({ news }: { readonly news: NewsPlace }) {
  const text = useText().me;
  const pages = usePages();
  // One flag drives both the dot and its spoken counterpart, so what is seen and what is read
  // aloud can't disagree. This row only reads it and doesn't clear it on click.
  const isNew = useStore(news.signs, ({ newPromotions }) => newPromotions);
  return (
    <ListRow
      icon="gift"
      tone="sun"
      title={text.activities}
      note={text.activitiesNote}
      dot={isNew}
      trailing={isNew && <SpokenOnly>{text.newActivities}</SpokenOnly>}
      data-testid="profile-promotion-center-entry"
      onClick={() => void pages.push('promotions')}
    />
  );
}
