import { modules } from '../practice/modules';
import { BottomSheet } from '../ui/bottom-sheet';
import { IconButton } from '../ui/button';
import type { DialogFrame } from '../ui/dialog-place';
import { IconTile } from '../ui/icon-tile';
import { Pill } from '../ui/pill';
import { ProgressBar } from '../ui/progress-bar';
import styles from './categories-card.module.css';
import { formatStatisticsPercent, useText } from './formats';
import { Missing } from './missing';
import { SectionCard } from './section-card';
import { useSheet } from './sheet-place';
import type { ModuleStatistics, WindowDays } from './snapshot';

interface StatisticsCategoriesCardProps {
  readonly modules: readonly ModuleStatistics[];
  readonly windowDays: WindowDays;
}

/** How each kind of exercise went in the last days: what a child finds hard. */
export function StatisticsCategoriesCard({ modules, windowDays }: StatisticsCategoriesCardProps) {
  const { statistics } = useText();
  const showSheet = useSheet();
  return (
    <SectionCard
      icon="puzzle"
      title={statistics.moduleResults}
      trailing={
        <span className={styles.about}>
          <span data-testid="statistics-category-period">
            <Pill>{statistics.lastDays({ days: windowDays })}</Pill>
          </span>
          <IconButton
            icon="info"
            label={statistics.aboutModuleResults}
            data-testid="statistics-category-info"
            onClick={() => showSheet((frame) => <CategoryRules {...frame} windowDays={windowDays} />)}
          />
        </span>
      }
      data-testid="statistics-category-card"
    >
      <div className={styles.frame}>
        <ul className={styles.rows} data-testid="statistics-categories">
          {modules.map((row) => (
            <StatisticsCategoryRow key={row.module} row={row} />
          ))}
        </ul>
      </div>
    </SectionCard>
  );
}

function StatisticsCategoryRow({ row }: { readonly row: ModuleStatistics }) {
  const text = useText();
  const { practice, statistics } = text;
  const { module, exerciseAttempts: answers, uniqueExercisesAttempted: tried } = row;
  const isTyping = module === 'ORIGINAL_TYPING';
  const rate = isTyping ? row.scoreRate : row.accuracy;
  const metric = isTyping ? statistics.sentenceScoreRate : statistics.fullScoreRate;
  return (
    <li className={styles.row} data-testid={`statistics-category-${module}`}>
      <IconTile icon={modules[module].icon} tone="teal" />
      <span className={styles.texts}>
        <span className={styles.title}>{practice.moduleTitles[module]}</span>
        {answers > 0 && <span className={styles.note}>{statistics.triedAnswers({ tried, answers })}</span>}
      </span>
      <span className={styles.value}>
        {rate === null ? (
          <Missing>{answers > 0 ? statistics.noData : statistics.noAttemptsYet}</Missing>
        ) : (
          <strong>{formatStatisticsPercent(rate, text)}</strong>
        )}
        <span className={styles.note}>{metric}</span>
      </span>
      {rate !== null && <ProgressBar label={metric} value={rate} data-testid={`statistics-category-bar-${module}`} />}
    </li>
  );
}

function CategoryRules({ windowDays, ...frame }: DialogFrame & { readonly windowDays: WindowDays }) {
  const { statistics } = useText();
  const rules = [
    [statistics.fullScoreRate, statistics.fullScoreRateNote],
    [statistics.triedAndAnswers, statistics.triedAndAnswersNote],
    [statistics.typingScoreRate, statistics.sentenceScoreRateNote],
  ] as const;
  return (
    <BottomSheet {...frame} title={statistics.howResultsAreCalculated} data-testid="statistics-category-metric-info">
      <div className={styles.rules}>
        <p>{statistics.rangeNote({ days: windowDays })}</p>
        <p>{statistics.moduleResultsNote}</p>
        {rules.map(([name, note]) => (
          <section key={name}>
            <h3>{name}</h3>
            <p>{note}</p>
          </section>
        ))}
      </div>
    </BottomSheet>
  );
}
