import { useState } from 'react';
import { classes } from './classes';
import { Icon, type IconName } from './icon';
import styles from './picture.module.css';

interface PictureProps {
  readonly address: string | null;
  /** Stands there when there is no picture, or it can't be loaded. */
  readonly icon: IconName;
  readonly className?: string | undefined;
  readonly 'data-testid'?: string;
}

/** A picture from the service, for people who see it: its neighbours say what it shows. The class gives it its size. */
export function Picture({ address, icon, className, ...rest }: PictureProps) {
  const [broken, setBroken] = useState<string | null>(null);
  return (
    <span {...rest} className={classes(styles.picture, className)}>
      {!address?.trim() || broken === address ? (
        <Icon name={icon} size={32} />
      ) : (
        <img src={address} alt="" loading="lazy" decoding="async" onError={() => setBroken(address)} />
      )}
    </span>
  );
}
