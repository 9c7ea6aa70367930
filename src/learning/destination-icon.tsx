import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import type { DestinationLook } from './destinations';
import styles from './destination-icon.module.css';

/** The sign by which a child who doesn't read yet knows a section. */
export function DestinationIcon({ look: { icon, tone } }: { readonly look: DestinationLook }) {
  return (
    <span className={classes(styles.sign, styles[tone])}>
      <Icon name={icon} size={24} />
    </span>
  );
}
