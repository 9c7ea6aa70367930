import type { ComponentProps, MouseEvent } from 'react';
import styles from './button.module.css';
import { classes } from './classes';
import { Icon, type IconName } from './icon';
import { Spinner } from './spinner';

type NativeButton = Omit<ComponentProps<'button'>, 'size'>;

export interface ButtonProps extends NativeButton {
  /** `filled` for the one thing to do next; `tonal` and `outlined` beside it; `text` for the way out. */
  readonly kind?: 'filled' | 'tonal' | 'outlined' | 'text';
  readonly tone?: 'primary' | 'secondary' | 'danger';
  /** `child` is what small fingers aim at; `small` stands inside rows and cards. */
  readonly size?: 'small' | 'normal' | 'child';
  readonly icon?: IconName;
  /** Shows a ring in place of the icon and takes no presses; the focus stays. */
  readonly busy?: boolean;
  readonly wide?: boolean;
}

export function Button({
  kind = 'filled',
  tone = 'primary',
  size = 'normal',
  icon,
  busy = false,
  wide = false,
  className,
  children,
  onClick,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={classes(styles.button, styles[kind], styles[tone], styles[size], wide && styles.wide, className)}
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      onClick={busy ? refuse : onClick}
    >
      <span>
        {busy ? (
          <Spinner size={20} className={styles.icon} />
        ) : (
          icon && <Icon name={icon} size={20} selected className={styles.icon} />
        )}
        <span>{children}</span>
      </span>
    </button>
  );
}

interface IconButtonProps extends NativeButton {
  readonly icon: IconName;
  /** What it does: read aloud and shown to a resting pointer. */
  readonly label: string;
  readonly kind?: 'plain' | 'tonal' | 'filled';
  readonly size?: 'normal' | 'child';
  readonly selected?: boolean;
  readonly busy?: boolean;
}

export function IconButton({
  icon,
  label,
  kind = 'plain',
  size = 'normal',
  selected = false,
  busy = false,
  className,
  children,
  onClick,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      title={label}
      {...rest}
      className={classes(styles.iconButton, styles[`icon-${kind}`], size === 'child' && styles.iconChild, className)}
      data-selected={selected || undefined}
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      onClick={busy ? refuse : onClick}
    >
      {busy ? <Spinner size={20} /> : <Icon name={icon} size={size === 'child' ? 28 : 24} selected={selected} />}
      {children}
    </button>
  );
}

/**
 * What a resting pointer is shown on a button, where that changes: readers would say a `title` of the button itself. It has to
 * stay while it has nothing to say. A press that begins on it would be lost with it.
 */
export function Tip({ children }: { readonly children: string }) {
  return <span aria-hidden title={children} className={styles.tip} />;
}

// A busy submit button would otherwise still send its form.
function refuse(event: MouseEvent) {
  event.preventDefault();
}
