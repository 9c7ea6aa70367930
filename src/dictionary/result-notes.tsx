import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import type { DictionarySearchItem } from './dictionary-service';
import styles from './result-card.module.css';

const { useText } = textsOf('dictionary');

interface ResultNotesProps {
  readonly item: DictionarySearchItem;
  readonly locale: string;
  readonly direction: string;
}

/** From which language to which, and what isn't there in the reader's own. */
export function ResultNotes({ item, locale, direction }: ResultNotesProps) {
  const text = useText();
  return (
    <p className={styles.notes}>
      {resultNotes(item, locale, direction, text).map((note) => (
        <span key={note}>{note}</span>
      ))}
    </p>
  );
}

function resultNotes(
  { entry: { senses }, unlocalizedSections }: DictionarySearchItem,
  locale: string,
  direction: string,
  { dictionary: text, bookshelf }: Texts<'dictionary'>,
): readonly string[] {
  const { chinese, english, japanese } = text.definitionLanguages;
  const definitions = new Map([
    ['zh-Hans', chinese],
    ['en', english],
    ['ja', direction === 'en-ja' ? japanese : null],
  ]).get(locale);
  const explained = senses.some(({ meaning }) => meaning.trim());
  const notes = [
    direction === 'en-zh' && text.englishLookup,
    direction === 'zh-en' && text.chineseLookup,
    explained ? definitions : text.noMeaningInLanguage,
    explained && senses.some(({ meaning }) => !meaning) && text.someMeaningsUnavailable,
    unlocalizedSections.length > 0 && bookshelf.someExplanationsUnavailable,
  ];
  return notes.flatMap((note) => note || []);
}
