import type { CardTone } from './card';
import { Icon, type IconName } from './icon';
import styles from './icon-tile.module.css';

interface IconTileProps {
  readonly icon: IconName;
  readonly tone: Exclude<CardTone, 'plain'>;
}

/** The coloured sign of a row, by which a child who doesn't read yet knows it again. */
export function IconTile({ icon, tone }: IconTileProps) {
  return (
    <span className={styles.tile} data-tone={tone}>
      <Icon name={icon} size={24} />
    </span>
  );
}
