import { textsOf } from '../l10n/use-text';
import type { WordbookWord } from '../words/wordbook-word';
import styles from './missing-meanings.module.css';

const { useText } = textsOf('dictionary');

/** Says that the word isn't explained, or not wholly, in the chosen language. */
export function MissingMeanings({ word }: { readonly word: WordbookWord }) {
  const { dictionary } = useText();
  if (!word.meaningUnavailable && word.missingDefinitionCount === 0) return null;
  return (
    <p className={styles.note}>{word.meaningUnavailable ? dictionary.noMeaningInLanguage : dictionary.someMeaningsUnavailable}</p>
  );
}
