import { list, object, oneOf, text } from '../base/json';

/** Something a child played. */
export interface AudioTapEvent {
  /** Null for a word that is played from the wordbook. */
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  /** A sentence id, a word key or the path of a study item. */
  readonly contentId: string;
  readonly kind: 'ORIGINAL' | 'LISTENING' | 'WORD' | 'EXAMPLE';
  readonly entry: 'READER' | 'LEARNING' | 'READER_WORD' | 'WORDBOOK_WORD' | 'WORDBOOK_CONTEXT';
}

/** The start or the end of a book that is read aloud sentence by sentence. */
export interface ReadingBoundaryEvent {
  readonly sessionId: string;
  readonly bookKey: string;
  readonly revisionId: number;
  readonly phase: 'STARTED' | 'ENDED';
}

export type AudioActivityEvent = AudioTapEvent | ReadingBoundaryEvent;

/** An event as it waits on the device. */
export type AudioActivityRecord = AudioActivityEvent & { readonly eventId: string; readonly occurredAt: string };

export type AudioActivityKind = 'taps' | 'boundaries';

export function kindOf(event: AudioActivityEvent): AudioActivityKind {
  return 'phase' in event ? 'boundaries' : 'taps';
}

/** A phase is recorded at most once in a session. */
export function boundaryEventId(event: ReadingBoundaryEvent): string {
  return `${event.sessionId}_${event.phase}`;
}

export const activityResults = list(
  object({ eventId: text, status: oneOf('ACCEPTED', 'CONFLICT', 'UNAVAILABLE', 'INVALID_CONTENT') }),
);
