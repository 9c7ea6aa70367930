import { SpokenOnly } from '../../ui/spoken-only';

/** The word so far: read aloud whenever a letter comes or goes. */
export function SpokenLetters({ letters }: { readonly letters: readonly (string | null | undefined)[] }) {
  return (
    <output>
      <SpokenOnly lang="en">{letters.map((letter) => letter ?? '…').join(' ')}</SpokenOnly>
    </output>
  );
}
