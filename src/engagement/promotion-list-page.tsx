/*
 * Shows the catalog of promotions as cards and tells the news code which list was shown. Opening
 * the page starts a load, and each new content goes both to the cards and to showPromotions. A
 * click on a card opens the detail page by activity code. The detail page also uses the state
 * names kept here.
 */
import { useEffect } from 'react';
import { trustedContentPolicy, isTrustedImageUrl } from '../documents/content-policy';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { ListCard, ListRow } from '../ui/list-row';
import { LoadView } from '../ui/load-view';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { Picture } from '../ui/picture';
import { Pill } from '../ui/pill';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import { newsAt, type NewsPlace } from './notification-coordinator';
import type { PromotionActivity, PromotionState } from './promotion';
import styles from './promotion.module.css';

const { useText } = textsOf('engagement', 'account');

/** Everything that goes on for families, went on, or will. */
export function PromotionCenterListPage({ place }: { readonly place: NewsPlace }) {
  const { me, promotions: text, shell } = useText();
  const news = newsAt(place);
  // The effects below depend on catalog and news, so newsAt has to give the same objects for the
  // same place. New ones at each render would run the effects again and again.
  const { catalog } = news.promotions;
  const content = useStore(catalog.state, (state) => state.content);
  useEffect(() => void catalog.load(), [catalog]);
  // Runs after the list was rendered, and once more for each new content. Before the first load
  // there is nothing to report, but an empty list is reported too.
  useEffect(() => {
    if (content) void news.showPromotions(content);
  }, [content, news]);
  // If a list is already there, a failed load gets the short refresh message. The error itself is
  // described only when there is nothing to show.
  return (
    <PageFrame title={me.activities}>
      <PullToRefresh onRefresh={() => catalog.load()} />
      <LoadView loader={catalog} describe={(failure) => (content ? text.refreshFailed : describeErrorForUser(failure))}>
        {(activities) =>
          activities.length === 0 ? (
            <EmptyStateView icon="gift" message={text.noneYet} actionLabel={shell.reload} onAction={() => void catalog.load()} />
          ) : (
            activities.map((activity) => <PromotionCard key={activity.activityCode} activity={activity} place={place} />)
          )
        }
      </LoadView>
    </PageFrame>
  );
}

interface PromotionCardProps {
  readonly activity: PromotionActivity;
  readonly place: NewsPlace;
}

function PromotionCard({ activity, place: { core } }: PromotionCardProps) {
  const pages = usePages();
  const { activityCode, title, summary, badge, imageUrl, state } = activity;
  // Only an address that the policy for this API base accepts is handed to core.reachable. With
  // any other, or with none, Picture gets null and has the gift icon.
  const trusted = isTrustedImageUrl(trustedContentPolicy(core.apiBaseUrl), imageUrl ?? '');
  return (
    <ListCard>
      <ListRow
        leading={
          <Picture address={trusted && imageUrl ? core.reachable(imageUrl) : null} icon="gift" className={styles.picture} />
        }
        title={title}
        note={
          <>
            <span className={styles.summary}>{summary}</span>
            <PromotionStateLabel state={state} />
          </>
        }
        value={badge && <Pill tone="sun">{badge}</Pill>}
        onClick={() => void pages.push('promotion', { activityCode })}
      />
    </ListCard>
  );
}

/**
 * Maps the state in the data to its key in the translated statuses. A new PromotionState needs an
 * entry here, or the lookups on both pages no longer compile.
 */
export const stateNames = { UPCOMING: 'upcoming', ACTIVE: 'active', ENDED: 'ended', UNAVAILABLE: 'unavailable' } as const;

function PromotionStateLabel({ state }: { readonly state: PromotionState }) {
  const { statuses } = useText().promotions;
  return (
    <span className={styles.state} data-state={state}>
      {statuses[stateNames[state]]}
    </span>
  );
}
