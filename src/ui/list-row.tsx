import type { ComponentProps, ReactNode } from 'react';
import { BadgeDot } from './badge';
import { Card, type CardTone } from './card';
import { classes } from './classes';
import { Icon, type IconName } from './icon';
import { IconTile } from './icon-tile';
import styles from './list-row.module.css';

/** A card of rows with fine lines between them. */
export function ListCard(props: Omit<ComponentProps<typeof Card>, 'padding'>) {
  return <Card {...props} padding="none" className={classes(styles.list, props.className)} />;
}

interface ListRowProps {
  readonly title: ReactNode;
  readonly note?: ReactNode;
  readonly icon?: IconName;
  /** The colour behind the icon. */
  readonly tone?: Exclude<CardTone, 'plain'>;
  /** In place of the icon: a picture, a cover. */
  readonly leading?: ReactNode;
  /** What is set now, at the end of the row. */
  readonly value?: ReactNode;
  /** Something new waits behind this row. */
  readonly dot?: boolean;
  /** Controls at the end, for rows that aren't pressed themselves. */
  readonly trailing?: ReactNode;
  /** Makes the whole row one button with an arrow. */
  readonly onClick?: (() => void) | undefined;
  readonly disabled?: boolean;
  readonly 'data-testid'?: string;
}

export function ListRow({
  title,
  note,
  icon,
  tone = 'teal',
  leading,
  value,
  dot,
  trailing,
  onClick,
  disabled,
  ...rest
}: ListRowProps) {
  const content = (
    <>
      {icon && <IconTile icon={icon} tone={tone} />}
      {leading}
      <span className={styles.words}>
        <span className={styles.texts}>
          <span className={styles.title}>{title}</span>
          {note && <span className={styles.note}>{note}</span>}
        </span>
        {value && <span className={styles.value}>{value}</span>}
      </span>
      {trailing}
      {onClick && <TrailingChevron dot={dot ?? false} />}
    </>
  );
  if (!onClick) {
    return (
      <div {...rest} className={styles.row}>
        {content}
      </div>
    );
  }
  return (
    <button type="button" {...rest} disabled={disabled} onClick={onClick} className={classes(styles.row, styles.press)}>
      {content}
    </button>
  );
}

export function TrailingChevron({ dot = false }: { readonly dot?: boolean }) {
  return (
    <span className={styles.chevron}>
      {dot && <BadgeDot diameter={8} />}
      <Icon name="chevron-right" size={20} />
    </span>
  );
}
