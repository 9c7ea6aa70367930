/*
 * Loads one promotion by its code and shows it in full: status, text, notes and terms. The page
 * component owns the loader and the title, and passes the loaded activity to an inner component
 * that only draws it. Links in the text go through the same news link handler as the place they
 * belong to.
 */
import { useCallback } from 'react';
import { trustedContentPolicy } from '../documents/content-policy';
import { SafeRichTextBody } from '../documents/safe-rich-text';
import { tryParseUri } from '../foundation/urls';
import { textsOf } from '../l10n/use-text';
import { Card } from '../ui/card';
import { LoadView } from '../ui/load-view';
import { Notice } from '../ui/notice';
import { PageFrame } from '../ui/page-frame';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { useLoader } from '../ui/use-loader';
import { useStore } from '../ui/use-store';
import { newsAt, type NewsPlace } from './notification-coordinator';
import { formatDateTimeLabel } from './notification-row';
import type { PromotionActivityDetail } from './promotion';
import { stateNames } from './promotion-list-page';
import styles from './promotion.module.css';
import { useNewsLinks } from './use-news-links';

const { useText } = textsOf('engagement', 'account');

interface PromotionPageProps {
  readonly place: NewsPlace;
  readonly activityCode: string;
}

export function PromotionCenterDetailPage({ place, activityCode }: PromotionPageProps) {
  const { promotions: text } = useText();
  const { promotions } = newsAt(place);
  // useLoader gets the same function until the code or the promotions object changes. Written
  // inline it would be a new one at each render.
  const load = useCallback(() => promotions.fetchPromotionDetail(activityCode), [promotions, activityCode]);
  const detail = useLoader(load);
  // Undefined until the details have arrived, and the general title stands in until then.
  const title = useStore(detail.state, ({ content }) => content?.title);
  return (
    <PageFrame title={title ?? text.detailTitle}>
      <PullToRefresh onRefresh={() => detail.load()} />
      <LoadView loader={detail} describe={() => text.loadDetailFailed}>
        {(activity) => <Activity activity={activity} place={place} />}
      </LoadView>
    </PageFrame>
  );
}

interface ActivityProps {
  readonly activity: PromotionActivityDetail;
  readonly place: NewsPlace;
}

function Activity({ activity, place }: ActivityProps) {
  const { promotions: text } = useText();
  const { title, summary, state, endsAt, content, capability, noticeItems } = activity;
  const openLink = useNewsLinks(place);
  // An active promotion is the normal case and isn't named. One that has ended shows its state
  // and, if endsAt is set, the date, joined by a dot. An active one without an end leaves the
  // array empty, and the paragraph is dropped.
  const status = [
    state !== 'ACTIVE' && text.statuses[stateNames[state]],
    endsAt !== null && text.endsOn({ date: formatDateTimeLabel(endsAt) }),
  ].filter(Boolean);
  // Any capability brings a notice, whatever its type or version, and the state decides which of
  // the two texts it has. The terms use their own text as React key, which works because the
  // parser refuses duplicates.
  return (
    <article className={styles.activity}>
      <h2>{title}</h2>
      <p>{summary}</p>
      {status.length > 0 && <p className={styles.status}>{status.join(' · ')}</p>}
      {content && (
        <SafeRichTextBody
          text={content.body}
          policy={trustedContentPolicy(place.core.apiBaseUrl)}
          reachable={place.core.reachable}
          onOpenLink={(target) => {
            // A target that can't be parsed as an address is dropped, and the click does nothing.
            if (tryParseUri(target)) openLink(target);
          }}
        />
      )}
      {capability && (
        <Notice tone={state === 'UNAVAILABLE' ? 'error' : 'plain'}>
          {state === 'UNAVAILABLE' ? text.unavailableNote : text.updateToJoin}
        </Notice>
      )}
      {noticeItems.length > 0 && (
        <Card className={styles.terms}>
          <h3>{text.terms}</h3>
          <ul>
            {noticeItems.map((notice) => (
              <li key={notice}>{notice}</li>
            ))}
          </ul>
        </Card>
      )}
    </article>
  );
}
