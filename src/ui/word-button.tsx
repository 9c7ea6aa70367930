import type { ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import styles from './word-button.module.css';

interface WordButtonProps {
  readonly word: string;
  readonly onTap: () => void;
  readonly children?: ReactNode;
}

/** A word in the middle of a text that leads to its meaning. */
export function WordButton({ word, onTap, children = word }: WordButtonProps) {
  const { shell } = useText();
  return (
    <button
      type="button"
      className={styles.word}
      data-word
      aria-label={shell.lookUpSpoken({ text: word })}
      onClick={(event) => {
        // A tap beside it may read the whole sentence aloud.
        event.stopPropagation();
        onTap();
      }}
    >
      {children}
    </button>
  );
}

/**
 * A line may end before and after every button, and a full stop would begin the next one. This keeps together what
 * no blank parts. Elements need keys.
 */
export function unbroken(parts: readonly ReactNode[]): ReactNode {
  const pieces = parts.flatMap((part) => (typeof part === 'string' ? part.split(/(\s+)/) : [part]));
  const groups: ReactNode[][] = [[]];
  for (const piece of pieces) {
    if (typeof piece === 'string' && /^\s+$/.test(piece)) groups.push([piece], []);
    else groups.at(-1)?.push(piece);
  }
  return groups.map((group, index) =>
    // Every second one is a blank.
    index % 2 === 1 ? (
      group
    ) : (
      // oxlint-disable-next-line react/no-array-index-key -- the parts of a text have no other name
      <span key={index} className={styles.unbroken}>
        {group}
      </span>
    ),
  );
}
