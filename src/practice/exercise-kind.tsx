import type { ReactNode } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import type { JsonObject } from '../base/json';
import type { ReadLearningAudio } from '../lessons/learning-audio';
import type { LearningItem } from '../lessons/learning-items';
import type { WordLookup } from '../lessons/learning-tools';
import type { Lifecycle } from '../platform/lifecycle';
import type { Speech } from '../platform/speech';
import type { CardTone } from '../ui/card';
import type { IconName } from '../ui/icon';
import type { LaterPage } from '../ui/later-page';
import type { BookExercises } from './book-exercises';
import { modules, type LearningModuleCode } from './modules';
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

export interface ExercisePageProps<Content> extends ExerciseTools {
  readonly content: Content;
}

export interface ReadingTools {
  readonly readAudio: ReadLearningAudio;
  /** For a fault that costs a convenience, not the exercise. */
  readonly report: (error: unknown, context: string) => void;
}

interface KindParts<Content> {
  /** Its part of the book's address. */
  readonly id: string;
  readonly module: LearningModuleCode;
  /** Under which heading it stands in the book. */
  readonly group: 'words' | 'listening' | 'exercises';
  readonly tone: Exclude<CardTone, 'plain'>;
  readonly counts: 'words' | 'sentences' | 'exercises';
  /** What the list of the book's parts shows: how many exercises were right, or how many were answered. */
  readonly tells: 'passed' | 'answered';
  /** Finds its part in the book's study material; null when the book has none. A fault there fails the whole book. */
  readonly read: (document: JsonObject, tools: ReadingTools) => Content | null;
  readonly exerciseIds: (content: Content) => readonly string[];
  /** What is counted, where that isn't the exercises. */
  readonly countOf?: (content: Content) => number;
  readonly Page: LaterPage<ExercisePageProps<Content>>;
}

export interface ExerciseKind extends Omit<KindParts<never>, 'read' | 'exerciseIds' | 'countOf' | 'Page'> {
  readonly icon: IconName;
  readonly open: (document: JsonObject, tools: ReadingTools) => OpenExercise | null;
}

/** One kind of exercise with what one book has for it. */
export interface OpenExercise {
  readonly kind: ExerciseKind;
  readonly exerciseIds: readonly string[];
  readonly count: number;
  readonly draw: (tools: ExerciseTools) => ReactNode;
}

/** A line of the table in `kinds.ts`. */
export function kind<Content>(parts: KindParts<Content>): ExerciseKind {
  const { read, exerciseIds, countOf, Page, ...look } = parts;
  const self: ExerciseKind = {
    ...look,
    icon: modules[look.module].icon,
    open(document, tools) {
      const content = read(document, tools);
      if (content === null) return null;
      const ids = exerciseIds(content);
      return {
        kind: self,
        exerciseIds: ids,
        count: countOf?.(content) ?? ids.length,
        draw: (given) => <Page {...given} content={content} />,
      };
    },
  };
  return self;
}
