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

const withoutSignature = (address: string) => address.replace(/([?&])auth_key=[^&]*/, '$1');

/** A picture from the service, for people who see it: its neighbours say what it shows. The class gives it its size. */
export function Picture({ address, icon, className, ...rest }: PictureProps) {
  const wanted = address?.trim() ?? '';
  const [broken, setBroken] = useState('');
  const [loaded, setLoaded] = useState('');
  // A new signature is no new picture: what is on the screen stays, without a blink and without another download.
  const source = withoutSignature(loaded) === withoutSignature(wanted) ? loaded : wanted;
  return (
    <span {...rest} className={classes(styles.picture, className)}>
      {source === broken ? (
        <Icon name={icon} size={32} />
      ) : (
        <img
          src={source}
          alt=""
          loading="lazy"
          decoding="async"
          onLoad={() => setLoaded(source)}
          onError={() => setBroken(source)}
        />
      )}
    </span>
  );
}
