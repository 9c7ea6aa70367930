import { useId, useRef, type PointerEvent, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import styles from './bottom-sheet.module.css';
import { IconButton } from './button';
import { classes } from './classes';
import { useModal } from './modal';
import { usePullDown } from './use-pull-down';

interface BottomSheetProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title: ReactNode;
  /** Stands beside the title. */
  readonly trailing?: ReactNode;
  /** It opens high and gets a handle with which the user sizes it, for content that changes its length. */
  readonly resizable?: boolean;
  /** Where there is room it stands in the middle, as a dialog. */
  readonly floating?: boolean;
  /** Stays at the lower edge while the rest scrolls. */
  readonly action?: ReactNode;
  /** What on the page behind it can still be pressed, as a CSS selector. */
  readonly reaches?: string;
  readonly children: ReactNode;
  readonly closeTestId?: string;
  readonly 'data-testid'?: string;
}

/** A panel for a short look at something. It rises from the lower edge; the user can pull it down again. */
export function BottomSheet({
  open,
  onClose,
  title,
  trailing,
  resizable = false,
  floating = false,
  action,
  reaches,
  children,
  closeTestId,
  ...rest
}: BottomSheetProps) {
  const text = useText();
  const titleId = useId();
  const modal = useModal({ open, onClose, dismissible: true, reaches });
  const { ref } = modal.props;
  usePullDown(ref, open, {
    move(way) {
      if (ref.current) Object.assign(ref.current.style, { transition: 'none', translate: `0 ${way}px` });
    },
    end(way, fast) {
      const height = ref.current?.offsetHeight ?? 0;
      if (ref.current) Object.assign(ref.current.style, { transition: '', translate: '' });
      if (fast || way > height / 3) onClose();
    },
  });
  return (
    <dialog
      {...rest}
      {...modal.props}
      aria-labelledby={titleId}
      className={classes(styles.sheet, resizable && styles.resizable, floating && styles.floating)}
    >
      {modal.shown && (
        <div className={styles.frame}>
          {resizable && <Handle />}
          <header className={styles.header}>
            <h2 id={titleId}>{title}</h2>
            {trailing}
            <IconButton icon="close" label={text.shell.close} data-testid={closeTestId} onClick={onClose} />
          </header>
          <div className={styles.body} tabIndex={-1}>
            {children}
          </div>
          {action && <footer className={styles.action}>{action}</footer>}
        </div>
      )}
    </dialog>
  );
}

/** With it the user makes the sheet higher or lower. */
function Handle() {
  const from = useRef<{ readonly y: number; readonly height: number }>(null);
  const begin = (event: PointerEvent<HTMLElement>) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    from.current = { y: event.clientY, height: event.currentTarget.closest('dialog')?.offsetHeight ?? 0 };
  };
  const size = ({ clientY, currentTarget }: PointerEvent<HTMLElement>) => {
    if (!from.current) return;
    const height = from.current.height + from.current.y - clientY;
    currentTarget.closest('dialog')?.style.setProperty('--height', `${height}px`);
  };
  const end = () => (from.current = null);
  return (
    <div
      className={styles.handle}
      data-testid="statistics-sheet-handle"
      onPointerDown={begin}
      onPointerMove={size}
      onPointerUp={end}
      onPointerCancel={end}
    />
  );
}
