import { textsOf } from '../l10n/use-text';
import type { AnswerValue, AttemptResult } from './attempt';
import type { PracticeNotice } from './submission';

const { useText } = textsOf('practice');

interface VerdictProps {
  readonly result: AttemptResult | null;
  readonly notice: PracticeNotice | null;
  readonly readAnswer: (answer: AnswerValue) => string | null;
}

/** What the service says of an answer, or why it says nothing. Read aloud as soon as it is there. */
export function Verdict({ result, notice, readAnswer }: VerdictProps) {
  const { practice, shell } = useText();
  const right = result && !result.correct && result.correctAnswer !== null ? readAnswer(result.correctAnswer) : null;
  return (
    <output>
      {result && <strong>{result.correct ? practice.correctExclaimed : practice.tryAgain}</strong>}
      {right && <p>{practice.correctAnswerIs({ answer: right })}</p>}
      {result?.explanation && <p>{result.explanation}</p>}
      {notice && <p role="alert">{notice === 'readOnly' ? shell.readOnlyMode : practice.notices[notice]}</p>}
    </output>
  );
}
