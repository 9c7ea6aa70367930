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
  /** What it is about. It is read aloud when the dialog opens, wherever the focus stands then. */
  readonly text?: ReactNode;
  /** Buttons: the one that goes back first, the one that goes on last. */
  readonly actions?: ReactNode;
  /** False for questions that need an answer. */
  readonly dismissible?: boolean;
  readonly children?: ReactNode;
  readonly 'data-testid'?: string;
  /** It comes up by itself. */
  readonly 'data-unasked'?: boolean | undefined;
}

export function Dialog({ open, onClose, title, icon, text, actions, dismissible = true, children, ...rest }: DialogProps) {
  const titleId = useId();
  const textId = useId();
  const modal = useModal({ open, onClose, dismissible });
  return (
    <dialog
      {...rest}
      {...modal.props}
      aria-labelledby={titleId}
      aria-describedby={text ? textId : undefined}
      className={styles.dialog}
    >
      {modal.shown && (
        <div className={styles.frame}>
          {icon && (
            <span className={styles.icon}>
              <Icon name={icon} size={32} />
            </span>
          )}
          <h2 id={titleId}>{title}</h2>
          {(text || children) && (
            <div className={styles.body}>
              {text && (
                <div id={textId} className={styles.text}>
                  {text}
                </div>
              )}
              {children}
            </div>
          )}
          {actions && <div className={styles.actions}>{actions}</div>}
        </div>
      )}
    </dialog>
  );
}
