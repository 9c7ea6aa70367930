import { createContext, useContext } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { StateError } from '../base/errors';
import type { LearningItem } from '../lessons/learning-items';
import type { WordLookup } from '../lessons/word-lookup';
import type { Lifecycle } from '../platform/lifecycle';
import type { Speech } from '../platform/speech';
import type { IconName } from '../ui/icon';
import type { BookExercises } from './book-exercises';
import type { TypingSoundPlayer } from './typing-sound-player';

/** One step from an exercise: to the next one, or to another try. */
export interface Step {
  readonly label: string;
  readonly icon: IconName;
  readonly go: () => void;
}

/** What every exercise is given by the book it stands in. */
export interface ExerciseTools {
  readonly exercises: BookExercises;
  readonly voice: LearningVoice;
  /** What the book teaches of a word or phrase, with its recording. */
  readonly itemOf: (english: string) => LearningItem | undefined;
  /** Reads texts aloud that have no recording. */
  readonly speech: Speech;
  readonly keySounds: TypingSoundPlayer;
  /** Tells when the app goes to the background. */
  readonly lifecycle: Lifecycle;
  /** The language of explanations. */
  readonly locale: string;
  /** Names what the child has opened. It is open again when the content of the book has been fetched again. */
  readonly opened: Set<string>;
  readonly lookUpWord?: (lookup: WordLookup) => void;
  /** Where a right answer leads: to the next exercise, and from the last one to the next part of the book. */
  readonly onwardFrom: (exerciseId: string) => Step;
  /** Fetches the book again, for when it has changed while a child answers. */
  readonly reopen: () => void;
}

export const ExerciseToolsContext = createContext<ExerciseTools | null>(null);

export function useExerciseTools(): ExerciseTools {
  const tools = useContext(ExerciseToolsContext);
  if (!tools) throw new StateError('An exercise stands in an ExercisePage');
  return tools;
}
