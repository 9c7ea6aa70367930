import { Figure, Figures } from '../ui/figures';
import { formatContributionPoints, useText } from './formats';
import { OpenBookIllustrationPainter } from './open-book-illustration';
import { SectionCard } from './section-card';
import type { StatisticsSummary } from './snapshot';
import styles from './totals-card.module.css';

/** All that was ever done, in six numbers. */
export function StatisticsTotalsCard({ summary }: { readonly summary: StatisticsSummary }) {
  const { learningLog, statistics, locale } = useText();
  const points = formatContributionPoints(summary.totalContributionTenths, locale);
  const unit = (unitOf: (count: { count: number }) => string, count: number) => ({ value: count, unit: unitOf({ count }) });
  return (
    <SectionCard icon="statistics" title={statistics.overview} trailing={<OpenBookIllustrationPainter />}>
      <div className={styles.figures}>
        <Figures>
          <Figure label={statistics.exercisesTried} {...unit(learningLog.exercisesUnit, summary.uniqueExercisesAttempted)} />
          <Figure label={statistics.totalAnswers} {...unit(learningLog.answersUnit, summary.totalExerciseAttempts)} />
          <Figure label={statistics.booksStudied} {...unit(learningLog.booksUnit, summary.activeBookCount)} />
          <Figure label={statistics.activeDays} {...unit(learningLog.daysUnit, summary.totalActiveDays)} />
          <Figure label={statistics.moduleBadges} {...unit(learningLog.badgesUnit, summary.totalModuleBadges)} />
          <Figure label={statistics.totalPoints} value={points} unit={learningLog.pointsUnit({ points })} />
        </Figures>
      </div>
    </SectionCard>
  );
}
