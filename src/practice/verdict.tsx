import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { SpokenOnly } from '../ui/spoken-only';
import type { AnswerValue, ExerciseAttemptResult } from './attempt';
import { useCurrentBook } from './current-book';
import { ExerciseNotice } from './exercise-notice';
import { languageOf } from './language-of';
import type { LearningUiError } from './submission';
import styles from './verdict.module.css';

const { useText } = textsOf('practice');

interface VerdictProps {
  readonly result: ExerciseAttemptResult | null;
  readonly notice: LearningUiError | null;
  readonly readAnswer: ((answer: AnswerValue) => string | null) | undefined;
  /** Stands in place of the right answer. */
  readonly hint?: ReactNode;
}

/** Why an answer is right or wrong, in the language of explanations. */
export function Explanation({ result }: { readonly result: ExerciseAttemptResult }) {
  const { locale } = useCurrentBook();
  return result.explanation && <p lang={languageOf(result.explanation, locale)}>{result.explanation}</p>;
}

/** What the service says of an answer, or why it says nothing. Read aloud as soon as it is there. */
export function Verdict({ result, notice, readAnswer, hint }: VerdictProps) {
  const { practice } = useText();
  const right = result && !result.correct && result.correctAnswer !== null && readAnswer?.(result.correctAnswer);
  return (
    <output className={styles.place}>
      {result && (
        <div className={styles.verdict} data-correct={result.correct}>
          <Icon name={result.correct ? 'star' : 'bulb'} size={32} selected={result.correct} />
          <div>
            <strong>
              <span>{result.correct ? practice.correctExclaimed : practice.tryAgain}</span>
              <SpokenOnly>: </SpokenOnly>
            </strong>
            {result.correct || !hint ? (
              <>
                {right && <p>{practice.correctAnswerIs({ answer: right })}</p>}
                <Explanation result={result} />
              </>
            ) : (
              hint
            )}
          </div>
        </div>
      )}
      {notice && <ExerciseNotice notice={notice} />}
    </output>
  );
}

interface ScoreProps {
  readonly result: ExerciseAttemptResult;
  readonly 'data-testid'?: string;
}

/** The points for an answer. */
export function Score({ result: { score, maxScore }, ...rest }: ScoreProps) {
  const { practice } = useText();
  return <strong {...rest}>{practice.score({ score: Math.floor(score), max: Math.floor(maxScore) })}</strong>;
}
