import { createContext, useContext } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { StateError } from '../base/errors';
import type { BookStudy } from '../lessons/book-study';
import type { WordLookup } from '../lessons/word-lookup';
import type { Lifecycle } from '../platform/lifecycle';
import type { Speech } from '../platform/speech';
import type { WordbookStore } from '../words/wordbook-store';
import type { BookExercises } from './book-exercises';
import type { TypingSoundPlayer } from './typing-sound-player';

/** The book that a child has open, for everything that stands in it beside the story. */
export interface CurrentBook {
  readonly study: BookStudy;
  /** The answers in the edition that is open. */
  readonly exercises: BookExercises;
  readonly wordbook: WordbookStore;
  /** The language of explanations. */
  readonly locale: string;
  readonly voice: LearningVoice;
  readonly lookUpWord: (lookup: WordLookup) => void;
  /** Reads texts aloud that have no recording. */
  readonly speech: Speech;
  readonly keySounds: TypingSoundPlayer;
  /** Tells when the app goes to the background. */
  readonly lifecycle: Lifecycle;
}

/** Null until the content of the book has arrived. */
export const CurrentBookContext = createContext<CurrentBook | null>(null);

export function useCurrentBook(): CurrentBook {
  const book = useContext(CurrentBookContext);
  if (!book) throw new StateError('Nothing of a book is drawn before its content');
  return book;
}
