import { Component, type ReactNode } from 'react';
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
    return this.state.broken ? <FullPageErrorView onRetry={() => void reload()} /> : this.props.children;
  }
}
