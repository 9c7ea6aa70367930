import { useState, type ReactNode } from 'react';
import { Notice } from './notice';

/** Why something failed, beside what was asked for. */
export function Failure({ children }: { readonly children: ReactNode }) {
  const [atFirst] = useState(children);
  return (
    children && (
      <div ref={children === atFirst ? null : bringIntoView} role="alert">
        <Notice tone="error">{children}</Notice>
      </div>
    )
  );
}

/** A long card may end below the screen. */
const bringIntoView = (failure: HTMLElement | null): void => failure?.scrollIntoView({ block: 'nearest' });
