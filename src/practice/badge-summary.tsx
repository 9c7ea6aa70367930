import { textsOf } from '../l10n/use-text';
import { BadgeStamp } from '../ui/badge-stamp';
import { SecondBar } from '../ui/page-frame';
import { useStore } from '../ui/use-store';
import styles from './badge-summary.module.css';
import { badgeOf, type BookExercises } from './book-exercises';
import type { ExerciseKind } from './exercise-kind';

const { useText } = textsOf('practice');

interface BadgeSummaryProps {
  readonly exercises: BookExercises;
  readonly kind: ExerciseKind;
}

/** The badge that a child plays for: every right answer fills its ring. */
export function BadgeSummary({ exercises, kind }: BadgeSummaryProps) {
  const { practice } = useText();
  const badge = useStore(exercises.history.state, ({ content }) => badgeOf(content, kind.module));
  if (!badge?.supported) return null;
  const earned = badge.awardedAt !== null;
  const { passedExerciseCount: correct, requiredExerciseCount: total } = badge;
  const module = practice.moduleTitles[kind.module];
  return (
    <SecondBar active>
      <div className={styles.summary} data-testid="learning-section-summary-card">
        <BadgeStamp icon={kind.icon} earned={earned} progress={correct / total} size={48} />
        <p>{earned ? practice.badgeEarned({ module }) : practice.badgeProgress({ module, correct, total })}</p>
      </div>
    </SecondBar>
  );
}
