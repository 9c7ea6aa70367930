import type { ReactNode } from 'react';
import { moduleCodes } from '../practice/modules';
import { Card } from '../ui/card';
import { Figure, Figures } from '../ui/figures';
import { Icon, type IconName } from '../ui/icon';
import { IconTile } from '../ui/icon-tile';
import { Pill } from '../ui/pill';
import { contributionKinds } from './contribution-kinds';
import type { DailyLogGroup, DailyLogModuleRow } from './daily-log';
import { tapsIn } from './field-readers';
import { audioTapTexts, formatContributionPoints, formatCount, formatStatisticsPercent, useText } from './formats';
import styles from './learning-log-group-card.module.css';

/** What a child did on one day with one book, with the dictionary or with the wordbook. */
export function LearningLogGroupCard({ group }: { readonly group: DailyLogGroup }) {
  const text = useText();
  const { learningLog, badges, locale } = text;
  const look = lookOf(group, text);
  return (
    <Card className={styles.group} data-testid={`learning-log-group-${group.groupKey || 'dictionary'}`}>
      <header className={styles.header}>
        <IconTile icon={look.icon} tone={group.bookKey === null ? 'sun' : 'coral'} />
        <h3>{look.title}</h3>
        <Pill tone="coral">{learningLog.points({ points: formatContributionPoints(group.contributionTenths, locale) })}</Pill>
      </header>
      {group.exerciseAttempts > 0 && <LearningLogExerciseFigures group={group} />}
      {group.modules.length > 0 && (
        <ul className={styles.modules}>
          {group.modules.map((row) => (
            <LearningLogModuleRow key={row.code} row={row} />
          ))}
        </ul>
      )}
      <LearningLogActivities group={group} />
      {group.badgesAwarded > 0 && (
        <Pill tone="sun" icon="badge">
          {badges.firstEarnedCount({ count: group.badgesAwarded })}
        </Pill>
      )}
    </Card>
  );
}

function lookOf(group: DailyLogGroup, { learningLog, shell }: ReturnType<typeof useText>): { icon: IconName; title: ReactNode } {
  if (group.bookKey !== null) {
    return {
      icon: 'book',
      title: (
        <>
          《<span lang="en">{group.title}</span>》
        </>
      ),
    };
  }
  if (group.groupKey === '@wordbook') return { icon: 'wordbook', title: shell.wordbook };
  return { icon: 'dictionary', title: group.groupKey === '' ? learningLog.wordLookups : group.title };
}

function LearningLogExerciseFigures({ group }: { readonly group: DailyLogGroup }) {
  const text = useText();
  const { statistics, learningLog, locale } = text;
  const { exerciseAttempts: answers, correctAttempts: right, uniqueExercises } = group;
  return (
    <Figures>
      <Figure
        label={statistics.exercisesTried}
        value={formatCount(uniqueExercises, locale)}
        unit={learningLog.exercisesUnit({ count: uniqueExercises })}
      />
      <Figure label={statistics.exerciseAnswers} value={formatCount(answers, locale)} />
      <Figure label={statistics.fullScoreAnswers} value={formatCount(right, locale)} />
      <Figure label={statistics.fullScoreRate} value={formatStatisticsPercent(right / answers, text)} />
    </Figures>
  );
}

function LearningLogModuleRow({ row }: { readonly row: DailyLogModuleRow }) {
  const text = useText();
  const { practice, statistics, learningLog } = text;
  const known = moduleCodes.find((code) => code === row.code);
  return (
    <li>
      <span>{known ? practice.moduleTitles[known] : row.title}</span>
      <span className={styles.figures}>
        <span>{learningLog.times({ count: row.exerciseAttempts })}</span>
        <span>
          {known === 'ORIGINAL_TYPING'
            ? statistics.sentenceScoreRateIs({ rate: formatStatisticsPercent(row.scoreRate, text) })
            : statistics.fullScoreAnswerCount({ count: row.correctAttempts })}
        </span>
      </span>
    </li>
  );
}

const { followAlong, wordbook, lookUps, audio } = contributionKinds;

function LearningLogActivities({ group }: { readonly group: DailyLogGroup }) {
  const text = useText();
  const { statistics, learningLog, locale } = text;
  const { followAlongRounds, wordAdditions, wordRemovals, wordLookups, audioTaps } = group;
  const taps = tapsIn(audioTaps);
  const activities = [
    { kind: followAlong, count: followAlongRounds, values: [statistics.roundCount({ count: followAlongRounds })] },
    {
      kind: wordbook,
      count: wordAdditions + wordRemovals,
      values: [learningLog.addedTimes({ count: wordAdditions }), learningLog.removedTimes({ count: wordRemovals })],
    },
    { kind: lookUps, count: wordLookups, values: [formatCount(wordLookups, locale)] },
    { kind: audio, count: taps, values: [formatCount(taps, locale), ...audioTapTexts(audioTaps, text)] },
  ].filter(({ count }) => count > 0);
  if (activities.length === 0) return null;
  return (
    <ul className={styles.activities}>
      {activities.map(({ kind, values }) => (
        <li key={kind.rate}>
          <Icon name={kind.icon} size={18} />
          <span>{kind.title(text)}</span>
          <span className={styles.figures}>
            {values.map((value) => (
              <span key={value}>{value}</span>
            ))}
          </span>
        </li>
      ))}
    </ul>
  );
}
