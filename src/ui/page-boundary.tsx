import { Component, Suspense, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { reload } from './reload';
import { LoadingView } from './spinner';
import { FullPageErrorView, RetryMessageView } from './state-views';

interface PageBoundaryProps {
  /** For a part of a page: the rest stays, with the ways to somewhere else. */
  readonly within?: boolean;
  readonly children: ReactNode;
}

/** A page that breaks, or whose code doesn't arrive, is replaced by a sentence and a way to try again. */
export class PageBoundary extends Component<PageBoundaryProps, { readonly broken: boolean }> {
  override state = { broken: false };

  static getDerivedStateFromError() {
    return { broken: true };
  }

  override render() {
    const { within, children } = this.props;
    if (!this.state.broken) return <Suspense fallback={<LoadingView />}>{children}</Suspense>;
    return within ? <PartErrorView /> : <FullPageErrorView onRetry={startAgain} />;
  }
}

function PartErrorView() {
  const { shell } = useText();
  return <RetryMessageView title={shell.temporarilyUnavailable} message={shell.checkConnection} onRetry={startAgain} />;
}

/** Only a new start fetches code that failed to arrive. */
const startAgain = () => void reload();
