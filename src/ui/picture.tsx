import { useCallback, useEffect, useState } from 'react';
import { classes } from './classes';
import { Icon, type IconName } from './icon';
import styles from './picture.module.css';
import { useWhenOnline } from './use-when-online';

interface PictureProps {
  readonly address: string | null;
  /** Stands there when there is no picture, or it can't be loaded. */
  readonly icon: IconName;
  readonly className?: string | undefined;
  readonly 'data-testid'?: string;
}

/** Tells whether two addresses lead to the same picture: some services sign them anew in each answer. */
export const withoutSignature = (address: string) => address.replace(/([?&])auth_key=[^&]*/, '$1');

/** A picture from the service. Screen readers leave it out, because its neighbours say what it shows. The class sets its size. */
export function Picture({ address, icon, className, ...rest }: PictureProps) {
  const wanted = address?.trim() ?? '';
  const { source, loaded, failed } = usePictureSource(wanted, withoutSignature(wanted));
  return (
    <span {...rest} className={classes(styles.picture, className)}>
      {source ? (
        <img src={source} alt="" loading="lazy" decoding="async" onLoad={loaded} onError={failed} />
      ) : (
        <Icon name={icon} size={32} />
      )}
    </span>
  );
}

interface PictureSource {
  /** Empty while the picture can't be loaded. */
  readonly source: string;
  readonly loaded: () => void;
  readonly failed: () => void;
  readonly tryAgain: () => void;
}

/**
 * Where to load a picture from. `name` is the same however often its address is signed again: a picture that is on
 * the screen stays, without a blink and without another download. One that failed is asked for again when the
 * connection is back, and when its page is looked at again.
 */
export function usePictureSource(address: string, name: string): PictureSource {
  const [seen, setSeen] = useState({ name: '', address: '' });
  const [broken, setBroken] = useState('');
  const source = seen.name === name ? seen.address : address;
  const tryAgain = useCallback(() => setBroken(''), []);
  useWhenOnline(tryAgain);
  // The page is left: it asks again when it is shown the next time.
  useEffect(() => tryAgain, [tryAgain]);
  return {
    source: source === broken ? '' : source,
    loaded: () => setSeen({ name, address: source }),
    failed() {
      // The address of a picture that was on the screen may have expired by now.
      setSeen({ name: '', address: '' });
      setBroken(source);
    },
    tryAgain,
  };
}
