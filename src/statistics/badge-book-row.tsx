import { modules } from '../practice/modules';
import { BadgeStamp } from '../ui/badge-stamp';
import type { IconName } from '../ui/icon';
import { Picture } from '../ui/picture';
import { Pill } from '../ui/pill';
import styles from './badge-book-row.module.css';
import { FollowAlongBadgeDetails, ModuleBadgeDetails } from './badge-details';
import { badgeShare, earnedBadges, type ModuleBadge, moduleBadgesOf } from './book-badges';
import type { BookStatistics } from './book-statistics';
import { formatStatisticsPercent, formatTypingDuration, useText } from './formats';
import { useSheet } from './sheet-place';

interface StatisticsBadgeBookRowProps {
  readonly book: BookStatistics;
  /** Where the days of this learner begin. */
  readonly timezone: string;
}

/** The badges of one book: those that are earned, and those on their way. */
export function StatisticsBadgeBookRow({ book, timezone }: StatisticsBadgeBookRowProps) {
  const { badges } = useText();
  const { earned, total, complete } = earnedBadges(book);
  const spoken = { book: book.title, earned, total, suffix: complete ? badges.allCollectedSuffix : '' };
  return (
    <section
      className={styles.book}
      aria-label={badges.bookRowSpoken(spoken)}
      data-testid={`statistics-badge-book-${book.bookKey}`}
    >
      <header className={styles.header}>
        <Picture address={book.coverUrl} icon="book" className={styles.cover} />
        <div>
          <h3 lang="en">{book.title}</h3>
          <Pill tone="sun" icon={complete ? 'star' : 'badge'}>
            {complete ? badges.earnedOfTotalAllCollected({ earned, total }) : badges.earnedOfTotal({ earned, total })}
          </Pill>
        </div>
      </header>
      <div className={styles.badges}>
        {moduleBadgesOf(book).map((badge) => (
          <StatisticsModuleBadgeTile key={badge.module} {...{ book, badge, timezone }} />
        ))}
        <StatisticsFollowAlongBadgeTile {...{ book, timezone }} />
      </div>
    </section>
  );
}

function StatisticsModuleBadgeTile({ book, badge, timezone }: StatisticsBadgeBookRowProps & { readonly badge: ModuleBadge }) {
  const text = useText();
  const { badges, practice, statistics } = text;
  const showSheet = useSheet();
  const { module, awardedAt, figures } = badge;
  const isTyping = module === 'ORIGINAL_TYPING';
  const progress = { fullScore: badge.passedExerciseCount, total: badge.requiredExerciseCount };
  const open = isTyping ? badges.typingNotEarned : statistics.fullScoreOfTotal(progress);
  const known = isTyping ? figures.lastDurationMs : figures.firstAttemptAccuracy;
  const format = isTyping ? formatTypingDuration : formatStatisticsPercent;
  return (
    <StatisticsBadgeCard
      title={practice.moduleTitles[module]}
      icon={modules[module].icon}
      earned={awardedAt !== null}
      progress={badge.supported ? badgeShare(badge) : null}
      status={awardedAt ? badges.earned : open}
      value={known === null ? null : format(known, text)}
      metric={isTyping ? statistics.latestActiveTime : statistics.firstAnswerRate}
      data-testid={`statistics-module-badge-${module}`}
      onClick={() => showSheet((frame) => <ModuleBadgeDetails {...frame} {...{ book, badge, timezone }} />)}
    />
  );
}

function StatisticsFollowAlongBadgeTile({ book, timezone }: StatisticsBadgeBookRowProps) {
  const { badges, statistics } = useText();
  const showSheet = useSheet();
  const { followAlongRounds: rounds, followAlongBadgeAwardedAt: awardedAt } = book;
  return (
    <StatisticsBadgeCard
      title={badges.fullReadAlong}
      icon="microphone"
      earned={awardedAt !== null}
      progress={null}
      status={awardedAt === null ? badges.readAlongNotEarned : badges.earned}
      value={rounds > 0 ? statistics.roundCountShort({ count: rounds }) : null}
      metric={statistics.completedReadAlongs}
      data-testid="statistics-follow-along-badge"
      onClick={() => showSheet((frame) => <FollowAlongBadgeDetails {...frame} {...{ book, timezone }} />)}
    />
  );
}

interface StatisticsBadgeCardProps {
  readonly title: string;
  readonly icon: IconName;
  readonly earned: boolean;
  readonly progress: number | null;
  readonly status: string;
  /** Null while there is nothing to tell. */
  readonly value: string | null;
  /** What the value says. */
  readonly metric: string;
  readonly onClick: () => void;
  readonly 'data-testid': string;
}

function StatisticsBadgeCard({ title, icon, earned, progress, status, value, metric, ...press }: StatisticsBadgeCardProps) {
  const details = value === null ? status : `${status} · ${metric} ${value}`;
  return (
    <button type="button" {...press} className={styles.badge} title={details}>
      <BadgeStamp {...{ icon, earned, progress }} />
      <span className={styles.title}>{title}</span>
      <strong aria-hidden="true">{value ?? '—'}</strong>
    </button>
  );
}
