import { useId, type ReactNode } from 'react';
import styles from './dialog.module.css';
import { Icon, type IconName } from './icon';
import { useModal } from './modal';

interface DialogProps {
  readonly open: boolean;
  /** Asked for by Escape, the back gesture or a tap beside it. The caller sets `open`. */
  readonly onClose: () => void;
  readonly title: ReactNode;
  readonly icon?: IconName;
  /** Buttons: the one that goes back first, the one that goes on last. */
  readonly actions?: ReactNode;
  /** False for questions that need an answer. */
  readonly dismissible?: boolean;
  readonly children?: ReactNode;
  readonly 'data-testid'?: string;
}

export function Dialog({ open, onClose, title, icon, actions, dismissible = true, children, ...rest }: DialogProps) {
  const titleId = useId();
  const modal = useModal({ open, onClose, dismissible });
  return (
    <dialog {...rest} {...modal.props} aria-labelledby={titleId} className={styles.dialog}>
      {modal.shown && (
        <div className={styles.frame}>
          {icon && (
            <span className={styles.icon}>
              <Icon name={icon} size={32} />
            </span>
          )}
          <h2 id={titleId}>{title}</h2>
          {children && (
            <div className={styles.body} tabIndex={-1}>
              {children}
            </div>
          )}
          {actions && <div className={styles.actions}>{actions}</div>}
        </div>
      )}
    </dialog>
  );
}
