import { useCurrentBook } from '../current-book';
import type { ExercisePageProps } from '../exercise-kind';
import type { PhoneticQuestion } from './content';
import styles from './phonetic-item-panel.module.css';
import { PhoneticQuestionView } from './phonetic-question';

/** Words to be built from their sounds. */
export function PhoneticItemPanel({ content }: ExercisePageProps<readonly PhoneticQuestion[]>) {
  const { exercises } = useCurrentBook();
  return (
    <div data-testid={`phonetic-panel-${exercises.revisionId}`}>
      <div className={styles.panel} data-testid="phonetic-assembly-panel">
        {content.map((question, index) => (
          <PhoneticQuestionView key={question.id} number={index + 1} question={question} />
        ))}
      </div>
    </div>
  );
}
