import type { CSSProperties, ReactNode } from 'react';
import styles from './celebration.module.css';
import { Icon, type IconName } from './icon';

interface CelebrationProps {
  readonly icon: IconName;
  readonly children: ReactNode;
}

const scraps = Array.from({ length: 48 }, (_, index) => index);

/**
 * A short celebration over its surroundings, which need a position of their own. It lets every touch through and fades by
 * itself. So what it says must also stand somewhere else.
 */
export function Celebration({ icon, children }: CelebrationProps) {
  return (
    <div className={styles.celebration} aria-hidden>
      <Scraps />
      <div className={styles.card}>
        <span className={styles.medal}>
          <Icon name={icon} size={72} selected />
        </span>
        {children}
      </div>
    </div>
  );
}

interface AwardProps {
  /** A `BadgeStamp`. */
  readonly picture: ReactNode;
  readonly children: ReactNode;
}

/** What the child has earned, for the dialog that announces it: `ask({ title, text: <Award …>, yes })`. */
export function Award({ picture, children }: AwardProps) {
  return (
    <div className={styles.award}>
      <span className={styles.medal}>{picture}</span>
      {children}
      <Scraps />
    </div>
  );
}

function Scraps() {
  return (
    <div className={styles.scraps}>
      {scraps.map((index) => (
        <span
          key={index}
          className={styles.scrap}
          // Numbers without a common factor scatter them.
          style={{ '--x': (index * 37) % 100, '--late': (index * 29) % 100, '--turn': (index * 53) % 100 } as CSSProperties}
        />
      ))}
    </div>
  );
}
