import { Component, Suspense, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { LoadingView } from './spinner';
import { FullPageErrorView, RetryMessageView } from './state-views';
import { useReload } from './use-reload';

interface PageBoundaryProps {
  /** For a part of a page: the rest stays, with the ways to somewhere else. */
  readonly within?: boolean;
  readonly children: ReactNode;
}

/** A page that breaks is replaced by a sentence and a way to try again. */
export class PageBoundary extends Component<PageBoundaryProps, { readonly broken: boolean }> {
  override state = { broken: false };

  static getDerivedStateFromError() {
    return { broken: true };
  }

  override render() {
    const { within, children } = this.props;
    if (!this.state.broken) return <Suspense fallback={<LoadingView />}>{children}</Suspense>;
    return <BrokenView within={within} />;
  }
}

function BrokenView({ within }: Pick<PageBoundaryProps, 'within'>) {
  const { shell } = useText();
  const startAgain = useReload();
  if (!within) return <FullPageErrorView onRetry={startAgain} />;
  return <RetryMessageView title={shell.temporarilyUnavailable} message={shell.checkConnection} onRetry={startAgain} />;
}
