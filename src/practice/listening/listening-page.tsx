/*
 * Shows each recording of one listening category as a card with a play button, its questions and
 * its transcript. The page works out where the numbering of each card starts, so that questions
 * are counted through the whole page and not anew for each recording. The card hands the whole
 * recording on to TranscriptView, which decides by itself whether the text can be read yet.
 */
import { AudioPlayButton } from '../../audio/audio-play-button';
import { textsOf } from '../../l10n/use-text';
import { SpokenRow } from '../../lessons/spoken-row';
import { Card } from '../../ui/card';
import { EmptyStateView } from '../../ui/state-views';
import { ChoiceQuestionView } from '../choice/choice-question';
import { useCurrentBook } from '../current-book';
import type { ExercisePageProps } from '../exercise-kind';
import { Score } from '../verdict';
import type { ListeningMaterialGroup } from './content';
import styles from './listening-page.module.css';
import { TranscriptView } from './transcript-view';

const { useText } = textsOf('practice');

/** Recordings, each with the questions about it. */
export function ListeningPage({ content }: ExercisePageProps<readonly ListeningMaterialGroup[]>) {
  const { practice } = useText();
  // The list is empty when the book has listening exercises, but none of this category.
  if (content.length === 0) return <EmptyStateView icon="headphones" message={practice.noListeningOfThisType} />;
  return content.map((recording, index) => {
    // Adds up the questions of the cards above. Recordings with two, three and one question get 0,
    // 2 and 5, so their first questions are numbered 1, 3 and 6.
    const before = content.slice(0, index).flatMap(({ questions }) => questions).length;
    return <ListeningMaterialCard key={recording.id} recording={recording} number={index + 1} before={before} />;
  });
}

interface ListeningMaterialCardProps {
  readonly recording: ListeningMaterialGroup;
  readonly number: number;
  /** How many questions stand above it. */
  readonly before: number;
}

function ListeningMaterialCard({ recording, number, before }: ListeningMaterialCardProps) {
  const { voice } = useCurrentBook();
  const { listening } = useText();
  const { id, audio, questions } = recording;
  // Serves as the heading and also as the label of the play button, so both name the same
  // recording.
  const title = listening.recordingWithQuestions({ number, count: questions.length });
  // Made once, because it stands beside the play button when there is audio, and alone when there
  // is none. The questions are shown in both cases.
  const head = (
    <div>
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.note}>{listening.listenAndAnswerNote}</p>
    </div>
  );
  return (
    <Card className={styles.card} data-testid={`listening-material-${id}`}>
      {audio ? (
        <SpokenRow voice={voice} audio={audio} className={styles.head}>
          <AudioPlayButton
            voice={voice}
            audio={audio}
            label={title}
            size="child"
            data-testid={`listening-audio-${questions[0]?.id}`}
          />
          {head}
        </SpokenRow>
      ) : (
        head
      )}
      {questions.map((question, index) => (
        <ChoiceQuestionView
          key={question.id}
          number={before + index + 1}
          question={question}
          answersAre="listeningExercise"
          embedded
          afterVerdict={(result) => <Score result={result} />}
        />
      ))}
      <TranscriptView recording={recording} />
    </Card>
  );
}
