import { textsOf } from '../../l10n/use-text';
import { Button } from '../../ui/button';
import { Card } from '../../ui/card';
import { Icon } from '../../ui/icon';
import { unquoteForComparison } from '../../words/shown-translation';
import type { ExerciseAttemptResult } from '../attempt';
import { useCurrentBook } from '../current-book';
import type { Step } from '../onward';
import type { OriginalTypingExercise } from './content';
import styles from './typing-result.module.css';

const { useText } = textsOf('practice');

interface TypingResultProps {
  readonly story: OriginalTypingExercise;
  readonly texts: readonly string[];
  readonly result: ExerciseAttemptResult;
  readonly onAgain: () => void;
  /** Where a story without mistakes leads. */
  readonly onward: Step;
}

/** What the service says of the whole story, and of each sentence that isn't right yet. */
export function TypingResult({ story: { sentences }, texts, result, onAgain, onward }: TypingResultProps) {
  const { locale } = useCurrentBook();
  const { typing, practice } = useText();
  const { correct, score, maxScore, sentenceResults } = result;
  const verdicts = new Map(sentenceResults.map((verdict) => [verdict.sentenceId, verdict]));
  const wrong = sentences.flatMap((sentence, index) => {
    const verdict = verdicts.get(sentence.id);
    if (verdict?.correct !== false) return [];
    const translation = locale === 'en' ? null : unquoteForComparison(sentence.text, sentence.translation, locale);
    return [
      { ...sentence, number: index + 1, typed: texts[index] ?? '', expected: verdict.expected ?? sentence.text, translation },
    ];
  });
  return (
    <>
      <output>
        <Card tone={correct ? 'sun' : 'teal'} className={styles.summary}>
          <Icon name={correct ? 'star' : 'bulb'} size={64} selected={correct} className={styles.picture} />
          <h2>{correct ? typing.allCorrect : typing.roundComplete}</h2>
          {correct && <p>{typing.allCorrectNote}</p>}
          <p>{typing.correctSentences({ correct: Math.floor(score), total: Math.floor(maxScore), count: sentences.length })}</p>
        </Card>
      </output>
      {wrong.length > 0 && <h3>{typing.sentencesToReview}</h3>}
      {wrong.map(({ id, number, pageNumber, typed, expected, translation }) => (
        <Card key={id} className={styles.sentence}>
          <strong>{typing.sentenceOnPage({ number, page: pageNumber })}</strong>
          <p className={styles.typed}>{typing.yourInput({ input: typed })}</p>
          <p>{typing.expectedSentence({ sentence: expected })}</p>
          {translation && (
            <p lang={locale} className={styles.translation}>
              {translation}
            </p>
          )}
        </Card>
      ))}
      {correct && (
        <Button size="child" icon={onward.icon} wide onClick={onward.go}>
          {onward.label}
        </Button>
      )}
      <Button {...(correct ? { kind: 'tonal', tone: 'secondary' } : { size: 'child' })} icon="replay" wide onClick={onAgain}>
        {practice.practiseAgain}
      </Button>
    </>
  );
}
