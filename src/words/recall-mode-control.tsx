/*
 * Lets the user choose what is hidden in a self-test and explains the chosen mode. The parent
 * holds `mode`, and a choice goes back to it through `onChanged`. One list of options feeds both
 * the notes and the segmented choice, so a mode and its note stay together.
 */
import { textsOf } from '../l10n/use-text';
import { SegmentedChoice } from '../ui/choice';
import { IconLabel } from '../ui/icon-label';
import { midSentence } from './mid-sentence';
import styles from './recall-mode-control.module.css';

const { useText } = textsOf('learning');

/** What is hidden while a child tests itself. Only a book offers to listen first. */
export type VocabularyRecallMode = 'showAll' | 'hideMeaning' | 'hideWord' | 'listenToExamples';

interface RecallModeControlProps {
  readonly mode: VocabularyRecallMode;
  readonly onChanged: (mode: VocabularyRecallMode) => void;
  /** Names what can be tested. */
  readonly subject: string;
  readonly includesListening?: boolean;
  /** Names the items in "Hide word"; without it they are words. */
  readonly itemLabel?: string;
  readonly 'data-testid': string;
}

export function RecallModeControl({
  mode,
  onChanged,
  subject,
  includesListening = false,
  itemLabel,
  ...rest
}: RecallModeControlProps) {
  const text = useText();
  const item = midSentence(itemLabel ?? text.hub.word);
  const all = [
    { value: 'showAll', label: text.hub.showAll, note: text.hub.chooseSelfTest({ items: midSentence(subject) }) },
    { value: 'hideMeaning', label: text.hub.hideMeanings, note: text.hub.selfTestNote },
    { value: 'hideWord', label: text.hub.hidePart({ part: item }), note: text.hub.selfTestNote },
    { value: 'listenToExamples', label: text.hub.listenAndGuess, note: text.hub.listenAndGuessNote },
  ] as const;
  // Listening has to stay last in `all`, because the slice drops it by position.
  const options = includesListening ? all : all.slice(0, 3);
  // The notes of all offered modes are rendered, and `data-away` marks those not chosen. `||
  // undefined` leaves the attribute off the chosen one, where React would write false as "false".
  return (
    <div {...rest} className={styles.control}>
      <div className={styles.about}>
        {options.map(({ value, note }) => (
          <div key={value} data-away={value !== mode || undefined}>
            <IconLabel icon="sparkle">{text.hub.selfTest}</IconLabel> <p>{note}</p>
          </div>
        ))}
      </div>
      <SegmentedChoice<VocabularyRecallMode> label={text.hub.selfTest} options={options} value={mode} onChange={onChanged} />
    </div>
  );
}
