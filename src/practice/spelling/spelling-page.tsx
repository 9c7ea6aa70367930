import { useState } from 'react';
import { useCurrentBook } from '../current-book';
import type { ExercisePageProps } from '../exercise-kind';
import type { SpellingQuestion } from './content';
import { SpellingQuestionView } from './spelling-question';

export function SpellingPage({ content }: ExercisePageProps<readonly SpellingQuestion[]>) {
  const { exercises } = useCurrentBook();
  const [current, setCurrent] = useState(() => content.find(({ id }) => !exercises.lastAnswer(id)?.result.correct)?.id);
  return content.map((question, index) => (
    <SpellingQuestionView
      key={question.id}
      number={index + 1}
      question={question}
      hasKeys={question.id === current}
      onFocus={() => setCurrent(question.id)}
    />
  ));
}
