import { useText } from '../l10n/use-text';
import styles from './badge.module.css';
import { classes } from './classes';
import { Icon } from './icon';
import { SpokenOnly } from './spoken-only';

/** Says that something new waits here. The caller must also say this in words. */
export function BadgeDot({ diameter = 8, className }: { readonly diameter?: number; readonly className?: string }) {
  return <span className={classes(styles.dot, className)} style={{ width: diameter, height: diameter }} />;
}

interface BadgeCountChipProps {
  readonly count: number;
  /** Read aloud in place of "3 badges". */
  readonly label?: string;
}

/** Badges collected: a medal and "× 3". */
export function BadgeCountChip({ count, label }: BadgeCountChipProps) {
  const text = useText();
  return (
    <span className={styles.count}>
      <Icon name="badge" size={16} selected />
      <SpokenOnly>{label ?? text.bookshelf.badgeCount({ count })}</SpokenOnly>
      <span className={styles.number} aria-hidden="true">
        × {count}
      </span>
    </span>
  );
}
