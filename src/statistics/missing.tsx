import type { ReactNode } from 'react';
import { SpokenOnly } from '../ui/spoken-only';

/** Stands for a figure that there isn't yet; who listens hears why. */
export function Missing({ children }: { readonly children: ReactNode }) {
  return (
    <>
      <span aria-hidden="true">—</span>
      <SpokenOnly>{children}</SpokenOnly>
    </>
  );
}
