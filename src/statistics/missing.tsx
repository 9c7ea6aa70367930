import type { ReactNode } from 'react';
import { SpokenOnly } from '../ui/spoken-only';

/** Stands for a figure that doesn't exist yet. Screen readers say why. */
export function Missing({ children }: { readonly children: ReactNode }) {
  return (
    <>
      <span aria-hidden="true">—</span>
      <SpokenOnly>{children}</SpokenOnly>
    </>
  );
}
