import { Component, Suspense, type ReactNode } from 'react';
import { LoadingView } from '../ui/spinner';
import { FullPageErrorView } from '../ui/state-views';
import { reload } from './reload';

interface PageBoundaryProps {
  readonly children: ReactNode;
}

/** A page that breaks, or whose code doesn't arrive, is replaced by a sentence and a way to try again. */
export class PageBoundary extends Component<PageBoundaryProps, { readonly broken: boolean }> {
  override state = { broken: false };

  static getDerivedStateFromError() {
    return { broken: true };
  }

  override render() {
    // Only a new start fetches code that failed to arrive.
    if (this.state.broken) return <FullPageErrorView onRetry={() => void reload()} />;
    return <Suspense fallback={<LoadingView />}>{this.props.children}</Suspense>;
  }
}
