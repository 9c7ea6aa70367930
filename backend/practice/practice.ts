import type { LineSource } from '../library/book-source';
import type { Locale } from '../library/library';
import type { Exercise, Json } from './exercise';

/** All exercises of one kind in one book. */
export interface Practice {
  readonly exercises: readonly Exercise[];
  /** What the app gets beside them. */
  readonly beside?: (locale: Locale) => Json;
  readonly recordings?: readonly Recording[];
}

/** What is heard in listening exercises. Its text is sent once all of them are answered. */
export interface Recording {
  readonly id: string;
  readonly lines: readonly LineSource[];
  readonly exerciseIds: readonly string[];
}
