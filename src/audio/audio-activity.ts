import { list, object, oneOf, text, type Reader } from '../base/json';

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

export type ReadingBoundaryPhase = 'STARTED' | 'ENDED';

/** The start or the end of a book that is read aloud sentence by sentence. */
export interface ReadingBoundaryEvent {
  readonly sessionId: string;
  readonly bookKey: string;
  readonly revisionId: number;
  readonly phase: ReadingBoundaryPhase;
}

/** An event as it waits on the device. */
export type Recorded<Event> = Event & { readonly eventId: string; readonly occurredAt: string };

const recordedFields = object({ eventId: text, occurredAt: text });

/** Reads an event that this app has stored itself. So only the fields that tell events apart are checked. */
export function recorded<Event>(): Reader<Recorded<Event>> {
  return (value, path) => ({ ...(value as Event), ...recordedFields(value, path) });
}

/** A phase is recorded at most once in a session. */
export function boundaryEventId(event: ReadingBoundaryEvent): string {
  return `${event.sessionId}_${event.phase}`;
}

export const activityResults = list(
  object({ eventId: text, status: oneOf('ACCEPTED', 'CONFLICT', 'UNAVAILABLE', 'INVALID_CONTENT') }),
);
