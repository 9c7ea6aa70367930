import type { ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { Button } from './button';
import { Icon, type IconName } from './icon';
import { usePages } from './pages';
import { coverTop } from './screen-edges';
import styles from './state-views.module.css';

interface EmptyStateViewProps {
  readonly icon: IconName;
  readonly title?: string;
  readonly message: ReactNode;
  readonly actionLabel?: string;
  readonly actionTestId?: string;
  readonly onAction?: () => void;
}

/** Nothing here yet, and perhaps what to do about it. */
export function EmptyStateView({ icon, title, message, actionLabel, actionTestId, onAction }: EmptyStateViewProps) {
  return (
    <div className={styles.view}>
      <span className={styles.scene}>
        <svg viewBox="0 0 160 120" aria-hidden="true">
          <path d="M22 66C12 36 44 14 80 14s66 18 60 52-34 44-66 42-44-14-52-42z" />
          <path d="M134 10l3 8 8 3-8 3-3 8-3-8-8-3 8-3zM16 88l2 6 6 2-6 2-2 6-2-6-6-2 6-2z" className={styles.stars} />
          <path d="M24 24h.01M142 98h.01M128 110h.01" className={styles.dots} />
        </svg>
        <Icon name={icon} size={44} />
      </span>
      {title && <strong>{title}</strong>}
      <p>{message}</p>
      {actionLabel && (
        <Button kind="text" onClick={onAction} data-testid={actionTestId}>
          {actionLabel}
        </Button>
      )}
    </div>
  );
}

/** For an address that leads nowhere. */
export function NoSuchPageView() {
  const text = useText();
  const pages = usePages();
  return (
    <EmptyStateView
      icon="bookshelf"
      message={text.shell.noSuchPage}
      actionLabel={text.bookshelf.backToBookshelf}
      onAction={() => pages.go('bookshelf')}
    />
  );
}

interface IconMessageViewProps {
  readonly icon: IconName;
  readonly message: ReactNode;
  readonly actionLabel: string;
  readonly onAction: () => void;
}

/** Something stands in the way, and one press leads on. */
export function IconMessageView({ icon, message, actionLabel, onAction }: IconMessageViewProps) {
  return (
    <div className={styles.view}>
      <Icon name={icon} size={56} className={styles.muted} />
      <p>{message}</p>
      <Button kind="text" onClick={onAction}>
        {actionLabel}
      </Button>
    </div>
  );
}

interface RetryMessageViewProps {
  readonly title?: string | undefined;
  /** What failed and why, in the user's words. */
  readonly message: ReactNode;
  readonly onRetry: () => void;
  readonly busy?: boolean;
  /** Of the button. */
  readonly 'data-testid'?: string;
}

export function RetryMessageView({ title, message, onRetry, busy = false, ...rest }: RetryMessageViewProps) {
  const text = useText();
  return (
    <div className={styles.view} role="alert">
      {title && (
        <>
          <Icon name="offline" size={64} className={styles.sorry} />
          <strong>{title}</strong>
        </>
      )}
      <p>{message}</p>
      <Button {...rest} icon="refresh" busy={busy} onClick={onRetry}>
        {text.shell.retry}
      </Button>
    </div>
  );
}

interface FullPageErrorViewProps {
  /** What to do about it, when the connection isn't the reason. */
  readonly message?: string | undefined;
  /** Absent where trying again can't help. */
  readonly onRetry: (() => void) | undefined;
}

/** For when a page, or the whole app, could not be shown at all. */
export function FullPageErrorView({ message, onRetry }: FullPageErrorViewProps) {
  const text = useText();
  return (
    <main className={styles.page}>
      <div className={styles.view} role="alert">
        <Icon name={message === undefined ? 'offline' : 'tools'} size={64} className={styles.sorry} />
        <h1>{message === undefined ? text.shell.temporarilyUnavailable : text.shell.cannotStart}</h1>
        <p>{message ?? text.shell.checkConnection}</p>
        {onRetry && (
          <Button icon="refresh" onClick={onRetry}>
            {text.shell.reload}
          </Button>
        )}
      </div>
    </main>
  );
}

interface MaintenancePageProps {
  /** From the operators; without one the app says it in the user's language. */
  readonly message?: string | undefined;
  /** Ways to somewhere else: the choice of the service region. */
  readonly children?: ReactNode;
}

/** Stands in place of every page while the service is being worked on. */
export function MaintenancePage({ message, children }: MaintenancePageProps) {
  const text = useText();
  return (
    <main className={styles.page}>
      <div className={styles.view}>
        <Icon name="tools" size={64} className={styles.sorry} />
        <h1>{text.shell.temporarilyUnavailable}</h1>
        <p>{message ?? text.shell.underMaintenance}</p>
        {children}
      </div>
    </main>
  );
}

/** Lies over the upper edge of every page while nothing can be saved; the pages make room. */
export function ReadOnlyBanner() {
  const text = useText();
  return (
    <div ref={coverTop} className={styles.readOnly}>
      <Icon name="lock" size={18} />
      <output>{text.shell.readOnlyMode}</output>
    </div>
  );
}
