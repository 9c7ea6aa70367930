import { TappableSentenceText } from '../../ui/tappable-text';
import { unquoteForComparison } from '../../words/shown-translation';
import { useCurrentBook } from '../current-book';
import type { ReadingPassageGroup, PassageSentence } from './content';
import styles from './passage-text.module.css';

interface PassageTextProps extends Pick<ReadingPassageGroup, 'paragraphs'> {
  /** By the ids of the sentences; null while they are not shown. */
  readonly translations: ReadonlyMap<string, string> | null;
  /** The sentences in which an answer stands. */
  readonly proofs: readonly string[];
}

/** Running text; with its translation, each sentence has a line of its own. */
export function PassageText({ paragraphs, translations, proofs }: PassageTextProps) {
  return paragraphs.map((sentences) => (
    <p key={sentences[0]?.sentence_id} className={styles.paragraph} data-translated={translations !== null}>
      {sentences.map((sentence) => (
        <Sentence
          key={sentence.sentence_id}
          sentence={sentence}
          translation={translations?.get(sentence.sentence_id) ?? null}
          isProof={translations !== null && proofs.includes(sentence.sentence_id)}
        />
      ))}
    </p>
  ));
}

interface SentenceProps {
  readonly sentence: PassageSentence;
  readonly translation: string | null;
  readonly isProof: boolean;
}

function Sentence({ sentence: { sentence_id: id, text_en: text }, translation, isProof }: SentenceProps) {
  const { locale, lookUpWord } = useCurrentBook();
  const shown = unquoteForComparison(text, translation, locale);
  return (
    <>
      <span className={styles.sentence} data-proof={isProof || undefined}>
        <span data-testid={`reading-english-${id}`}>
          <TappableSentenceText
            text={text}
            onWord={(word) =>
              lookUpWord({
                word,
                sentence: text,
                translation: shown ?? '',
                source: { sentenceId: id },
                context: 'exercisePrompt',
              })
            }
          />
        </span>
        {shown !== null && (
          <span lang={locale} className={styles.translation} data-testid={`reading-translation-${id}`}>
            {shown}
          </span>
        )}
      </span>{' '}
    </>
  );
}
