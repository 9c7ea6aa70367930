import { BottomSheet } from '../ui/bottom-sheet';
import { IconButton } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import { Icon } from '../ui/icon';
import { IconLabel } from '../ui/icon-label';
import { ListCard, ListRow } from '../ui/list-row';
import { contributionKinds, type ContributionKind } from './contribution-kinds';
import { ContributionRulesPanel } from './contribution-rules-panel';
import styles from './daily-summary-tab.module.css';
import {
  audioTapTexts,
  formatContributionPoints,
  formatCount,
  formatStatisticsPercent,
  formatTimeOfDay,
  useText,
} from './formats';
import { Missing } from './missing';
import type { ContributionRules, DailyLearningRecord } from './snapshot';

interface DailySummaryTabProps {
  readonly day: DailyLearningRecord;
  readonly rules: ContributionRules;
  readonly timezone: string;
}

/** What a day came to, from the figures that are there already. */
export function DailySummaryTab({ day, rules, timezone }: DailySummaryTabProps) {
  return (
    <div className={styles.tab}>
      <DailyPointsSummaryCard day={day} />
      <DailyRecordedTimesRow day={day} timezone={timezone} />
      <DailyContributionCard day={day} rules={rules} />
    </div>
  );
}

function DailyPointsSummaryCard({ day }: Pick<DailySummaryTabProps, 'day'>) {
  const text = useText();
  const { learningLog, statistics, locale } = text;
  const { exerciseAttempts: answers, correctAttempts: right, learningBookCount } = day;
  const figures = [
    [statistics.exerciseAnswers, formatCount(answers, locale)],
    [statistics.fullScoreAnswers, formatCount(right, locale)],
    [
      statistics.fullScoreRate,
      answers > 0 ? formatStatisticsPercent(right / answers, text) : <Missing>{statistics.noData}</Missing>,
    ],
    [statistics.booksStudied, statistics.bookCount({ count: learningBookCount })],
  ] as const;
  const points = formatContributionPoints(day.contributionTenths, locale);
  return (
    <section className={styles.summary} data-testid="statistics-daily-summary-card">
      <div className={styles.day}>
        <p className={styles.points}>
          {learningLog.dailyPoints}
          <span>
            <strong>{points}</strong>
            {learningLog.pointsSuffix({ points })}
          </span>
        </p>
        <dl className={styles.figures}>
          {figures.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </div>
    </section>
  );
}

function DailyRecordedTimesRow({ day, timezone }: Pick<DailySummaryTabProps, 'day' | 'timezone'>) {
  const { learningLog, statistics } = useText();
  const missing = day.active ? statistics.noRecord : learningLog.noActivity;
  const times = [
    [statistics.firstRecord, day.first],
    [statistics.lastRecord, day.last],
  ] as const;
  return (
    <dl className={styles.times} data-testid="statistics-daily-recorded-times">
      {times.map(([title, time]) => (
        <div key={title}>
          <dt>
            <Icon name="clock" size={16} />
            {title}
          </dt>
          <dd>
            {time === null ? missing : <strong>{formatTimeOfDay(time, timezone)}</strong>}
            {time !== null && <small>{statistics.accountTimeZone({ timeZone: timezone })}</small>}
          </dd>
        </div>
      ))}
    </dl>
  );
}

const { practice, typing, followAlong, audio, lookUps, wordbook } = contributionKinds;

function DailyContributionCard({ day, rules }: Pick<DailySummaryTabProps, 'day' | 'rules'>) {
  const { learningLog } = useText();
  const [place, show] = useDialogPlace();
  const explain = () =>
    show((frame) => (
      <BottomSheet {...frame} title={learningLog.pointRules} data-testid="statistics-daily-contribution-rules">
        <ContributionRulesPanel rules={rules} />
      </BottomSheet>
    ));
  return (
    <section className={styles.contribution}>
      <header>
        <IconLabel icon="star">{learningLog.pointsBreakdown}</IconLabel>
        <IconButton
          icon="info"
          label={learningLog.viewPointRules}
          data-testid="statistics-daily-contribution-info"
          onClick={explain}
        />
      </header>
      <ListCard data-testid="statistics-daily-contribution-card">
        {[practice, typing, followAlong, wordbook, lookUps, audio].map((kind) => (
          <DailyContributionRow key={kind.rate} {...{ kind, day, rules }} />
        ))}
      </ListCard>
      {place}
    </section>
  );
}

interface DailyContributionRowProps extends Pick<DailySummaryTabProps, 'day' | 'rules'> {
  readonly kind: ContributionKind;
}

function DailyContributionRow({ kind, day, rules }: DailyContributionRowProps) {
  const text = useText();
  const { learningLog, locale } = text;
  const count = kind.countOf(day);
  const points = formatContributionPoints(count * rules[kind.rate], locale);
  const unit = kind === followAlong ? learningLog.roundsUnit({ count }) : learningLog.timesUnit;
  const sounds = kind === audio ? audioTapTexts(day.audioTaps, text) : [];
  return (
    <div className={count === 0 ? styles.idle : undefined}>
      <ListRow
        icon={kind.icon}
        title={kind.title(text)}
        note={[`${kind.measure(text)} ${formatCount(count, locale)} ${unit}`, ...sounds].join(' · ')}
        value={
          <>
            <strong>{points}</strong>
            {learningLog.pointsSuffix({ points })}
          </>
        }
      />
    </div>
  );
}
