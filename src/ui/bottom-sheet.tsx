import { useEffect, useEffectEvent, useId, type ReactNode, type RefObject } from 'react';
import { useText } from '../l10n/use-text';
import styles from './bottom-sheet.module.css';
import { IconButton } from './button';
import { useModal } from './modal';

interface BottomSheetProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title: ReactNode;
  /** Stands beside the title. */
  readonly trailing?: ReactNode;
  readonly children: ReactNode;
  readonly 'data-testid'?: string;
}

/** Rises from the lower edge for a look at something; a finger pulls it down again. */
export function BottomSheet({ open, onClose, title, trailing, children, ...rest }: BottomSheetProps) {
  const text = useText();
  const titleId = useId();
  const modal = useModal({ open, onClose, dismissible: true });
  usePullDown(modal.props.ref, open, onClose);
  return (
    <dialog {...rest} {...modal.props} aria-labelledby={titleId} className={styles.sheet}>
      {modal.shown && (
        <div className={styles.frame}>
          <header className={styles.header}>
            <h2 id={titleId}>{title}</h2>
            {trailing}
            <IconButton icon="close" label={text.shell.close} onClick={onClose} />
          </header>
          <div className={styles.body}>{children}</div>
        </div>
      )}
    </dialog>
  );
}

/** Lets a finger drag the sheet down from wherever its content isn't scrolled. */
function usePullDown(ref: RefObject<HTMLDialogElement | null>, open: boolean, onClose: () => void) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const sheet = ref.current;
    if (!sheet || !open) return;
    const end = new AbortController();
    const { signal } = end;
    let start: { readonly y: number; readonly time: number } | undefined;
    let pulled = 0;

    sheet.addEventListener(
      'touchstart',
      (event) => {
        const touch = event.touches[0];
        start =
          touch && event.touches.length === 1 && !isScrolled(event.target, sheet)
            ? { y: touch.clientY, time: event.timeStamp }
            : undefined;
        pulled = 0;
      },
      { signal, passive: true },
    );
    sheet.addEventListener(
      'touchmove',
      (event) => {
        const touch = event.touches[0];
        if (!start || !touch) return;
        const way = touch.clientY - start.y;
        // The first move decides: upwards it belongs to the content.
        if (pulled === 0 && way <= 0) {
          start = undefined;
          return;
        }
        if (event.cancelable) event.preventDefault();
        pulled = Math.max(way, 1);
        sheet.style.transition = 'none';
        sheet.style.translate = `0 ${pulled}px`;
      },
      { signal, passive: false },
    );
    const release = (event: TouchEvent) => {
      if (!start || pulled === 0) return;
      const speed = pulled / (event.timeStamp - start.time);
      const far = pulled > sheet.offsetHeight / 3 || (pulled > 40 && speed > 0.5);
      start = undefined;
      sheet.style.removeProperty('transition');
      sheet.style.removeProperty('translate');
      if (far && event.type === 'touchend') close();
    };
    sheet.addEventListener('touchend', release, { signal });
    sheet.addEventListener('touchcancel', release, { signal });
    return () => end.abort();
  }, [ref, open]);
}

function isScrolled(target: EventTarget | null, within: Element): boolean {
  for (let element = target instanceof Element ? target : null; element && element !== within; element = element.parentElement) {
    if (element.scrollTop > 0) return true;
  }
  return false;
}
