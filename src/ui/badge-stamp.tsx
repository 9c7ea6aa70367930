import styles from './badge-stamp.module.css';
import { Icon, type IconName } from './icon';

interface BadgeStampProps {
  readonly icon: IconName;
  readonly earned: boolean;
  /** How much of the way to the badge is done, from 0 to 1. */
  readonly progress?: number | null;
  /** In pixels at the normal text size. */
  readonly size?: number;
}

/** Twelve scallops round a circle with a radius of 16.5, from the top. */
const seal = Array.from({ length: 144 }, (_, step) => {
  const angle = (step / 72) * Math.PI;
  const radius = 16.5 * (1 + 0.055 * Math.cos(12 * angle));
  return `${(18 + radius * Math.sin(angle)).toFixed(2)} ${(18 - radius * Math.cos(angle)).toFixed(2)}`;
}).join('L');

/** A badge as a picture: gold once it is earned, before that a ring that fills. Its neighbours name it. */
export function BadgeStamp({ icon, earned, progress, size = 36 }: BadgeStampProps) {
  const done = Math.min(1, Math.max(0, progress ?? 0));
  const side = `${size / 16}rem`;
  return (
    <span className={styles.stamp} style={{ width: side, height: side }} data-earned={earned}>
      <svg viewBox="0 0 36 36" aria-hidden="true" data-testid={earned ? 'statistics-stamp-earned' : 'statistics-stamp-progress'}>
        {earned ? (
          <>
            <path d={`M${seal}z`} />
            <circle cx="18" cy="18" r="13" className={styles.inner} />
          </>
        ) : (
          <>
            <circle cx="18" cy="18" r="16.5" />
            {done > 0 && <circle cx="18" cy="18" r="16.5" pathLength="1" strokeDasharray={`${done} 1`} className={styles.done} />}
          </>
        )}
      </svg>
      <Icon name={icon} size={size / 2} />
      {earned && <Icon name="check" size={size / 3} className={styles.tick} />}
    </span>
  );
}
