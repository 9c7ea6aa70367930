import { textsOf } from '../../l10n/use-text';
import type { ExercisePageProps } from '../exercise-kind';
import type { ReadingPassageGroup } from './content';
import { ReadingPassageCard } from './reading-passage-card';

const { useText } = textsOf('reader');

/** The story again, with questions about it. */
export function ReadingPage({ content }: ExercisePageProps<readonly ReadingPassageGroup[]>) {
  const { reader } = useText();
  const asked = content.flatMap(({ questions }) => questions);
  return content.map((passage, index) => (
    <ReadingPassageCard
      key={passage.questions[0]?.id}
      passage={passage}
      asked={asked}
      title={content.length > 1 ? reader.passage({ number: index + 1 }) : null}
    />
  ));
}
