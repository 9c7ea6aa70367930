import type { AnswerValue } from '../attempt';
import type { ExerciseOption } from '../question';
import type { WayToAnswer } from '../submission';

/** One of several options, by its id. */
export function choosing(options: readonly ExerciseOption[]): WayToAnswer<string | null> {
  return {
    empty: null,
    sent: (chosen) => chosen,
    restored: (sent) => options.find(({ id }) => id === sent)?.id ?? null,
  };
}

/** An option as a child sees it: with its letter, or the word alone. */
export function formatCorrectAnswer(options: readonly ExerciseOption[], answer: AnswerValue, ofWord: boolean): string | null {
  const option = options.find(({ id }) => id === answer);
  if (option) return ofWord ? option.text : `${option.id}. ${option.text}`;
  return typeof answer === 'string' ? answer : null;
}
