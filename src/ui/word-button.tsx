import type { KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import styles from './word-button.module.css';

interface WordButtonProps {
  readonly word: string;
  /** Whether it is the first word of its text. The Tab key stops there, and the arrow keys go on from word to word. */
  readonly first: boolean;
  readonly onTap: () => void;
  readonly children?: ReactNode;
}

/**
 * A word of a running text that leads to more about itself, for texts marked with `data-words`. A `<button>` doesn't
 * flow with a text: lines would end beside it, even before a full stop, and a line under the text would leave it out.
 */
export function WordButton({ word, first, onTap, children = word }: WordButtonProps) {
  const text = useText();
  const tap = (event: MouseEvent | KeyboardEvent) => {
    // The text around the word may be a button as well, for example to hear it or to choose it.
    event.stopPropagation();
    event.preventDefault();
    onTap();
  };
  return (
    <span
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- see above
      role="button"
      tabIndex={first ? 0 : -1}
      className={styles.word}
      // Spoken by the English voice of the text around it: children learn from it how the word sounds.
      aria-label={text.shell.lookUpSpoken({ text: word })}
      data-word
      onClick={tap}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') tap(event);
        else goToNextWord(event);
      }}
    >
      {children}
    </span>
  );
}

const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

function goToNextWord({ key, currentTarget: word }: KeyboardEvent<HTMLElement>): void {
  const step = steps[key];
  const text = word.closest('[data-words]');
  if (step === undefined || !text) return;
  const words = [...text.querySelectorAll<HTMLElement>('[data-word]')];
  words[words.indexOf(word) + step]?.focus();
}
