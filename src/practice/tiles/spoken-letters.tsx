import { useState } from 'react';
import { SpokenOnly } from '../../ui/spoken-only';

/** The word so far: read aloud whenever a letter comes or goes. Until then it is silent: a page of them would open with dots. */
export function SpokenLetters({ letters }: { readonly letters: readonly (string | null | undefined)[] }) {
  const [begun, setBegun] = useState(false);
  if (!begun && letters.some(Boolean)) setBegun(true);
  return <output>{begun && <SpokenOnly lang="en">{letters.map((letter) => letter ?? '…').join(' ')}</SpokenOnly>}</output>;
}
