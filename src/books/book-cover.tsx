import { useState } from 'react';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import styles from './book-cover.module.css';

interface BookCoverProps {
  readonly address: string;
  readonly className?: string | undefined;
  readonly 'data-testid'?: string;
}

/** Fills the place that its parent gives it, with or without a picture. */
export function BookCover({ address, className, ...rest }: BookCoverProps) {
  const [broken, setBroken] = useState('');
  return (
    <span {...rest} className={classes(styles.cover, className)}>
      {broken === address ? (
        <Icon name="book" size={32} />
      ) : (
        <img src={address} alt="" loading="lazy" decoding="async" onError={() => setBroken(address)} />
      )}
    </span>
  );
}
