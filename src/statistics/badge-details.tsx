import type { ReactNode } from 'react';
import { BottomSheet } from '../ui/bottom-sheet';
import type { DialogFrame } from '../ui/dialog-place';
import { Figure, Figures } from '../ui/figures';
import { IconLabel } from '../ui/icon-label';
import { Pill } from '../ui/pill';
import { ProgressBar } from '../ui/progress-bar';
import styles from './badge-details.module.css';
import { BadgeFigure } from './badge-figure';
import type { ModuleBadge } from './book-badges';
import type { BookStatistics, ModuleExerciseStats } from './book-statistics';
import type { Instant } from './calendar';
import {
  formatBadgeDate,
  formatBadgeDateTime,
  formatCount,
  formatStatisticsPercent,
  formatTypingDuration,
  useText,
} from './formats';
import { Missing } from './missing';

interface BadgeDetailsProps extends DialogFrame {
  readonly book: BookStatistics;
  /** Where the days of this learner begin. */
  readonly timezone: string;
}

export function ModuleBadgeDetails({ book, timezone, badge, ...frame }: BadgeDetailsProps & { readonly badge: ModuleBadge }) {
  const { practice, statistics } = useText();
  const { module, awardedAt, figures } = badge;
  const isTyping = module === 'ORIGINAL_TYPING';
  return (
    <BadgeSheet
      {...frame}
      title={practice.moduleTitles[module]}
      bookTitle={book.title}
      earned={awardedAt !== null}
      data-testid={`statistics-module-details-${module}`}
    >
      {isTyping ? <TypingTime figures={figures} /> : <FirstAnswers figures={figures} />}
      <StatisticsBadgeProgressSection badge={badge} />
      <StatisticsBadgeHistorySection figures={figures} />
      <BadgeDates
        timezone={timezone}
        last={{ label: isTyping ? statistics.lastSubmission : statistics.lastAnswer, at: figures.lastAttemptedAt }}
        awardedAt={awardedAt && awardedAt.getTime() * 1000}
      />
    </BadgeSheet>
  );
}

export function FollowAlongBadgeDetails({ book, timezone, ...frame }: BadgeDetailsProps) {
  const { badges, statistics } = useText();
  const { followAlongRounds: count, followAlongBadgeAwardedAt: awardedAt } = book;
  return (
    <BadgeSheet
      {...frame}
      title={badges.fullReadAlong}
      bookTitle={book.title}
      earned={awardedAt !== null}
      data-testid="statistics-follow-along-details"
    >
      <BadgeFigure
        name={statistics.completedReadAlongs}
        value={statistics.roundCount({ count })}
        note={statistics.readAlongRoundNote}
        rules={['statReadAlongRule', 'statReadAlongHistoryRule', 'statReadAlongBadgeRule']}
      />
      <section className={styles.section}>
        <IconLabel icon="badge">{badges.requirements}</IconLabel>
        <p>{badges.readAlongRequirement}</p>
      </section>
      {awardedAt !== null && <BadgeDates timezone={timezone} awardedAt={awardedAt} />}
    </BadgeSheet>
  );
}

interface BadgeSheetProps extends DialogFrame {
  readonly title: string;
  readonly bookTitle: string;
  readonly earned: boolean;
  readonly children: ReactNode;
  readonly 'data-testid': string;
}

function BadgeSheet({ bookTitle, earned, children, ...frame }: BadgeSheetProps) {
  const { badges } = useText();
  return (
    <BottomSheet {...frame} closeTestId="statistics-badge-details-close">
      <div className={styles.sections}>
        <div className={styles.head}>
          <p>
            《<span lang="en">{bookTitle}</span>》
          </p>
          <Pill tone={earned ? 'sun' : 'plain'} icon={earned ? 'star' : 'badge'}>
            {earned ? badges.earned : badges.notEarnedYet}
          </Pill>
        </div>
        {children}
      </div>
    </BottomSheet>
  );
}

interface WithFigures {
  readonly figures: ModuleExerciseStats;
}

function TypingTime({ figures }: WithFigures) {
  const text = useText();
  return (
    <BadgeFigure
      name={text.statistics.latestActiveTime}
      value={formatTypingDuration(figures.lastDurationMs, text)}
      note={text.statistics.latestActiveTimeNote}
      rules={['statTypingDurationRule', 'statTypingHistoryRule', 'statTypingBadgeRule']}
    />
  );
}

function FirstAnswers({ figures }: WithFigures) {
  const text = useText();
  const { statistics } = text;
  const { uniqueExercisesAttempted: count, firstAttemptCorrectCount: fullScore, firstAttemptAccuracy } = figures;
  const note =
    count === 0
      ? statistics.noData
      : fullScore === null
        ? statistics.noFirstAnswers
        : statistics.firstAnswers({ count, fullScore });
  return (
    <BadgeFigure
      name={statistics.firstAnswerRate}
      value={firstAttemptAccuracy === null ? null : formatStatisticsPercent(firstAttemptAccuracy, text)}
      note={note}
      rules={['statFirstAnswerRule', 'statLifetimeRateRule', 'statRevisionRule', 'statExerciseBadgeRule']}
    />
  );
}

function StatisticsBadgeProgressSection({ badge }: { readonly badge: ModuleBadge }) {
  const { badges, statistics } = useText();
  const { supported, awardedAt, passedExerciseCount: fullScore, requiredExerciseCount: total } = badge;
  const isTyping = badge.module === 'ORIGINAL_TYPING';
  return (
    <section className={styles.section}>
      <IconLabel icon="badge">{isTyping && supported ? badges.requirements : statistics.revisionProgress}</IconLabel>
      {!supported && <p>{statistics.moduleNotInRevision}</p>}
      {supported && isTyping && <p>{badges.typingRequirement}</p>}
      {supported && !isTyping && (
        <>
          <strong>{statistics.fullScoreOfTotal({ fullScore, total })}</strong>
          {total > 0 && <ProgressBar label={statistics.revisionFullScores} value={fullScore} max={total} />}
          <p className={styles.small}>{badges.exerciseRequirement}</p>
        </>
      )}
      {awardedAt && (!supported || fullScore < total) && <p className={styles.small}>{badges.keptNote}</p>}
    </section>
  );
}

function StatisticsBadgeHistorySection({ figures }: WithFigures) {
  const text = useText();
  const { statistics, locale } = text;
  const isTyping = figures.module === 'ORIGINAL_TYPING';
  return (
    <section className={styles.section}>
      <IconLabel icon="clock">{statistics.lifetimeRecords}</IconLabel>
      <Figures>
        <Figure
          label={isTyping ? statistics.typingSubmissions : statistics.exerciseAnswers}
          value={formatCount(figures.exerciseAttempts, locale)}
        />
        <Figure
          label={isTyping ? statistics.fullTextMatches : statistics.fullScoreAnswers}
          value={formatCount(figures.correctAttempts, locale)}
        />
        {!isTyping && (
          <Figure
            label={statistics.lifetimeRate}
            value={
              figures.accuracy === null ? <Missing>{statistics.noData}</Missing> : formatStatisticsPercent(figures.accuracy, text)
            }
          />
        )}
      </Figures>
      <p className={styles.small}>{statistics.lifetimeRecordsNote}</p>
    </section>
  );
}

interface BadgeDatesProps {
  readonly timezone: string;
  readonly last?: { readonly label: string; readonly at: Instant | null };
  readonly awardedAt: Instant | null;
}

function BadgeDates({ timezone, last, awardedAt }: BadgeDatesProps) {
  const { badges, statistics, locale } = useText();
  const lastTime = last && (last.at === null ? statistics.noneYet : formatBadgeDateTime(last.at, timezone, locale));
  return (
    <div className={styles.small}>
      {last && (
        <p>
          {last.label} · {lastTime}
        </p>
      )}
      {awardedAt !== null && <p>{badges.firstEarnedOn({ date: formatBadgeDate(awardedAt, timezone, locale) })}</p>}
    </div>
  );
}
