import type { ReactNode } from 'react';
import { Notice } from './notice';

/** Why something failed, beside what was asked for. */
export function Failure({ children }: { readonly children: ReactNode }) {
  return (
    children && (
      <div ref={bringIntoView} role="alert">
        <Notice tone="error">{children}</Notice>
      </div>
    )
  );
}

/** A long card may end below the screen. */
const bringIntoView = (failure: HTMLElement | null): void => failure?.scrollIntoView({ block: 'nearest' });
