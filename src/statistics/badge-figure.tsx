import type { Texts } from '../l10n/texts';
import { BottomSheet } from '../ui/bottom-sheet';
import { IconButton } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import styles from './badge-figure.module.css';
import { useText } from './formats';
import { Missing } from './missing';

interface BadgeFigureProps {
  readonly name: string;
  /** Null while there is none; the note says why. */
  readonly value: string | null;
  readonly note: string;
  /** What the button beside it explains. */
  readonly rules: readonly (keyof Texts<'statistics'>['statistics']['rules'])[];
}

/** The one number that says most about a badge. */
export function BadgeFigure({ name, value, note, rules }: BadgeFigureProps) {
  const { statistics } = useText();
  const [place, show] = useDialogPlace();
  const explain = () =>
    show((frame) => (
      <BottomSheet {...frame} title={statistics.aboutThisStatistic} data-testid="statistics-badge-metric-rules">
        <div className={styles.rules}>
          {rules.map((rule) => (
            <p key={rule}>{statistics.rules[rule]}</p>
          ))}
        </div>
      </BottomSheet>
    ));
  return (
    <div className={styles.figure} data-testid="statistics-badge-primary-metric">
      <div className={styles.name}>
        {name}
        <IconButton
          icon="info"
          label={statistics.aboutThisStatistic}
          data-testid="statistics-badge-metric-info"
          onClick={explain}
        />
      </div>
      <strong>{value ?? <Missing>{note}</Missing>}</strong>
      <p>{note}</p>
      {place}
    </div>
  );
}
