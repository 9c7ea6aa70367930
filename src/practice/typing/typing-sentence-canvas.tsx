import { useId, useLayoutEffect, useRef, useState, type KeyboardEvent, type MouseEvent } from 'react';
import { textsOf } from '../../l10n/use-text';
import { Icon } from '../../ui/icon';
import { SpokenOnly } from '../../ui/spoken-only';
import { closeGaps } from '../../ui/use-composing';
import { unquoteForComparison } from '../../words/shown-translation';
import { useCurrentBook } from '../current-book';
import type { OriginalTypingSentence } from './content';
import type { TypingRound } from './round';
import { TypingComparisonText } from './typing-comparison-text';
import styles from './typing-sentence-canvas.module.css';

const { useText } = textsOf('practice');

interface TypingSentenceCanvasProps {
  readonly round: TypingRound;
  readonly sentence: OriginalTypingSentence;
  readonly text: string;
  readonly settled: string | null;
  readonly locked: boolean;
  readonly isLast: boolean;
  readonly onEnter: () => void;
}

/**
 * The sentence, and over it a field whose own letters can't be seen: what is typed shows in the sentence. There is one
 * field for all sentences, and only the input method changes it while that composes.
 */
export function TypingSentenceCanvas({ round, sentence, text, settled, locked, isLast, onEnter }: TypingSentenceCanvasProps) {
  const { locale } = useCurrentBook();
  const { typing } = useText();
  const hint = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  const composing = useRef(false);
  /** How much of the field belongs to the sentence before, which ended while an input method composed. */
  const earlier = useRef(0);
  const [focused, setFocused] = useState(false);
  const [selection, setSelection] = useState<readonly [from: number, to: number]>([0, 0]);
  const translation = locale === 'en' ? null : unquoteForComparison(sentence.text, sentence.translation, locale);

  const look = ({ selectionStart, selectionEnd }: HTMLTextAreaElement) =>
    setSelection([selectionStart - earlier.current, selectionEnd - earlier.current]);
  const take = (element: HTMLTextAreaElement, isComposing: boolean) => {
    composing.current = isComposing;
    if (!isComposing) closeGaps(element, earlier.current);
    round.handleTypingInput(element.value.slice(earlier.current).replace(/[\r\n]+/g, ' '), isComposing);
    look(element);
  };
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return;
    const { value } = element;
    const before = composing.current && value.endsWith(text) ? value.length - text.length : 0;
    if (value.slice(before) === text && before === earlier.current) return;
    earlier.current = before;
    if (value.slice(before) !== text) {
      element.value = text;
      element.setSelectionRange(text.length, text.length);
    }
    look(element);
  });
  useLayoutEffect(() => field.current?.focus(), [sentence]);

  const onKeyDown = (event: KeyboardEvent) => {
    // The key that ends a composition is the input method's own.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || event.keyCode === 229) return;
    event.preventDefault();
    // A key that is held down would run through the story.
    if (!event.repeat) onEnter();
  };
  // A tap anywhere here goes to the field, also one on the words that say so. A second tap must not take the focus away.
  const focusField = (event: MouseEvent) => {
    if (event.target === field.current) return;
    event.preventDefault();
    field.current?.focus();
  };
  return (
    <div
      className={styles.canvas}
      data-focused={focused}
      data-testid="original-typing-canvas"
      role="presentation"
      onMouseDown={focusField}
    >
      <output>
        <SpokenOnly lang="en">{sentence.text}</SpokenOnly>
      </output>
      <div className={styles.sentence} lang="en">
        <TypingComparisonText typed={text} wanted={sentence.text} settled={settled} selection={focused ? selection : null} />
        <textarea
          ref={field}
          className={styles.field}
          aria-label={typing.typingAreaSpoken({ sentence: sentence.text })}
          aria-describedby={hint}
          autoCapitalize="off"
          autoComplete="off"
          autoCorrect="off"
          spellCheck={false}
          enterKeyHint={isLast ? 'done' : 'next'}
          maxLength={500}
          readOnly={locked}
          data-testid="original-typing-input"
          onInput={({ currentTarget, nativeEvent }) => {
            const { isComposing, inputType } = nativeEvent as InputEvent;
            take(currentTarget, isComposing);
            if (inputType === 'insertLineBreak' && !isComposing) onEnter();
          }}
          onCompositionEnd={({ currentTarget }) => take(currentTarget, false)}
          onSelect={({ currentTarget }) => look(currentTarget)}
          onKeyDown={onKeyDown}
          onFocus={() => setFocused(true)}
          onBlur={({ currentTarget }) => {
            if (composing.current) take(currentTarget, false);
            setFocused(false);
          }}
        />
      </div>
      {translation && (
        <p lang={locale} className={styles.translation}>
          {translation}
        </p>
      )}
      <p className={styles.status}>
        <Icon name={focused ? 'keyboard' : 'finger'} size={20} />
        {focused ? typing.typing : typing.tapToContinue}
      </p>
      <p id={hint} hidden>
        {isLast ? typing.finishSentenceToSubmit : typing.advanceWithNextNote}
      </p>
      <p className={styles.note}>{isLast ? typing.typeThenSubmit : typing.advanceWithEnterNote}</p>
    </div>
  );
}
