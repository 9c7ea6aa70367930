import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { PartName } from '../lessons/part-name';
import type { DestinationLook } from '../lessons/section-look';
import { BadgeStamp } from '../ui/badge-stamp';
import { IconTile } from '../ui/icon-tile';
import { SecondBar } from '../ui/page-frame';
import { useStore } from '../ui/use-store';
import styles from './badge-summary.module.css';
import type { ModuleBadgeProgress } from './badges';
import { badgeOf } from './book-exercises';
import { useCurrentBook } from './current-book';
import type { ExerciseKind } from './exercise-kind';

const { useText } = textsOf('practice');

interface BadgeSummaryProps {
  readonly kind: ExerciseKind;
  readonly look: DestinationLook;
}

/** What there is to do, and the badge that a child plays for: every right answer fills its ring. */
export function BadgeSummary({ kind, look }: BadgeSummaryProps) {
  const { exercises } = useCurrentBook();
  const { practice } = useText();
  const badge = useStore(exercises.history.state, ({ content }) => badgeOf(content, kind.module));
  const amount = [look.count, kind.group === 'listening' && look.progress];
  return (
    <SecondBar active>
      <div className={styles.summary} data-testid="learning-section-summary-card">
        {badge?.supported ? <Stamp badge={badge} icon={kind.icon} /> : <IconTile icon={kind.icon} tone={kind.tone} />}
        <div>
          <PartName {...look} />
          <p className={styles.amount}>{amount.filter(Boolean).join(' · ')}</p>
          {badge?.supported && <p>{toldOf(badge, practice)}</p>}
        </div>
      </div>
    </SecondBar>
  );
}

function Stamp({ badge, icon }: { readonly badge: ModuleBadgeProgress } & Pick<ExerciseKind, 'icon'>) {
  const progress = badge.passedExerciseCount / badge.requiredExerciseCount;
  return <BadgeStamp icon={icon} earned={badge.awardedAt !== null} progress={progress} size={48} />;
}

function toldOf(badge: ModuleBadgeProgress, practice: Texts<'practice'>['practice']): string {
  const { passedExerciseCount: correct, requiredExerciseCount: total } = badge;
  const module = practice.moduleTitles[badge.module];
  return badge.awardedAt ? practice.badgeEarned({ module }) : practice.badgeProgress({ module, correct, total });
}
