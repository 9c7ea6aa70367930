import { isDeepStrictEqual } from 'node:util';
import { Hono } from 'hono';
import type { Backend } from '../backend';
import type { Book } from '../library/library';
import type { BookExercises } from '../practice/exercises';
import { answer, Refusal } from '../server/answers';
import {
  anyObject,
  bodyOf,
  type Check,
  id,
  instant,
  list,
  object,
  oneOf,
  orNull,
  passes,
  text,
  textLike,
} from '../server/checks';
import { type AudioTap, audioTapsOf, type ReadingBoundary, readingBoundariesOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import type { Table } from '../server/store';

const activityId = textLike(/^[\w-]{32}$/);

const audioTap: Check<AudioTap> = object({
  bookKey: orNull(text),
  revisionId: orNull(id),
  contentId: text,
  kind: oneOf('ORIGINAL', 'LISTENING', 'WORD', 'EXAMPLE'),
  entry: oneOf('READER', 'LEARNING', 'READER_WORD', 'WORDBOOK_WORD', 'WORDBOOK_CONTEXT'),
  occurredAt: instant,
});

const boundary: Check<ReadingBoundary> = object({
  sessionId: activityId,
  bookKey: text,
  revisionId: id,
  phase: oneOf('STARTED', 'ENDED'),
  occurredAt: instant,
});

type Status = 'ACCEPTED' | 'CONFLICT' | 'UNAVAILABLE' | 'INVALID_CONTENT';

interface Result {
  readonly eventId: string;
  readonly status: Status;
}

/** What children heard and when they read, sent in batches that may come late or twice. */
export function audioActivity({ library, editions, exercises, sessions: { signedIn } }: Backend): Hono {
  const judgeTap = (user: User, tap: AudioTap): Status => {
    if (tap.bookKey !== null) {
      const book = editions.find(tap.bookKey, tap.revisionId);
      if (!book) return 'UNAVAILABLE';
      return wasHeardIn(book, tap) || wasHeardInExercise(exercises.of(book), tap) ? 'ACCEPTED' : 'INVALID_CONTENT';
    }
    const known =
      user.table('words').has(tap.contentId) ||
      library.books.some((book) => book.studyItems.some((item) => item.section === 'word' && item.wordKey === tap.contentId));
    return tap.entry === 'WORDBOOK_WORD' && tap.kind === 'WORD' && known ? 'ACCEPTED' : 'INVALID_CONTENT';
  };

  return new Hono()
    .post('/api/v1/learning/audio-taps', signedIn, async (c) => {
      const { user } = c.var;
      const batch = await bodyOf(c, object({ ownerUserId: id, taps: list(anyObject, { atLeast: 1, atMost: 100 }) }));
      checkOwner(user, batch.ownerUserId);
      const eventIds = batch.taps.map((tap, index) => activityId(tap.eventId, `taps[${index}].eventId`));
      return answer(
        c,
        batch.taps.map((tap, index) =>
          keep(audioTapsOf(user), eventIds[index] ?? '', passes(audioTap, tap), (sound) => judgeTap(user, sound)),
        ),
      );
    })
    .post('/api/v1/learning/reading-boundaries', signedIn, async (c) => {
      const { user } = c.var;
      const batch = await bodyOf(c, object({ ownerUserId: id, events: list(anyObject, { atLeast: 1, atMost: 100 }) }));
      checkOwner(user, batch.ownerUserId);
      const eventIds = batch.events.map(
        ({ sessionId, phase }, index) =>
          `${activityId(sessionId, `events[${index}].sessionId`)}_${text(phase, `events[${index}].phase`)}`,
      );
      return answer(
        c,
        batch.events.map((event, index) =>
          keep(readingBoundariesOf(user), eventIds[index] ?? '', passes(boundary, event), ({ bookKey, revisionId }) =>
            editions.find(bookKey, revisionId) ? 'ACCEPTED' : 'UNAVAILABLE',
          ),
        ),
      );
    });
}

/** Records of one child, kept on a device that others use too, must not end up with another. */
function checkOwner(user: User, ownerUserId: number): void {
  if (ownerUserId !== user.account.id) {
    throw new Refusal(403, 'FORBIDDEN', { zh: '这些记录属于其他账号', en: 'These records belong to another account' });
  }
}

/** One record must not hold up the others: each gets a verdict of its own, and the same one when it comes again. */
function keep<T extends { readonly arrivedAt?: string }>(
  table: Table<T>,
  eventId: string,
  record: T | undefined,
  judge: (record: T) => Status,
): Result {
  if (record === undefined) return { eventId, status: 'INVALID_CONTENT' };
  const known = table.get(eventId);
  if (known !== undefined) {
    const isSame = isDeepStrictEqual(known, { ...record, arrivedAt: known.arrivedAt });
    return { eventId, status: isSame ? 'ACCEPTED' : 'CONFLICT' };
  }
  const status = judge(record);
  if (status === 'ACCEPTED') table.set(eventId, { ...record, arrivedAt: new Date().toISOString() });
  return { eventId, status };
}

const learningSounds = { pronunciation: 'WORD', 'source-sentence': 'ORIGINAL', 'story-example': 'ORIGINAL', example: 'EXAMPLE' };

function wasHeardIn(book: Book, { entry, kind, contentId }: AudioTap): boolean {
  const isReaderWord = (): boolean => book.story.some(({ words }) => words.some((word) => word.readerWordId === contentId));
  const isStudyItem = (itemId: string): boolean => book.studyItems.some((item) => item.id === itemId);
  switch (entry) {
    case 'READER':
      return kind === 'ORIGINAL' && book.story.some((sentence) => sentence.id === contentId);
    case 'READER_WORD':
      return kind === 'WORD' && isReaderWord();
    case 'WORDBOOK_CONTEXT':
      return (kind === 'ORIGINAL' || kind === 'EXAMPLE') && (isStudyItem(contentId) || isReaderWord());
    case 'LEARNING': {
      const [section, itemId = '', sound = ''] = contentId.split(':');
      const item = book.studyItems.find((candidate) => candidate.id === itemId);
      return item?.section === section && learningSounds[sound as keyof typeof learningSounds] === kind;
    }
    default:
      return false;
  }
}

/** The recording that a question is about, or one of the speech sounds that a word is built from. */
function wasHeardInExercise(practice: BookExercises, { entry, kind, contentId }: AudioTap): boolean {
  const [what, exerciseId = '', pieceId] = contentId.split(':');
  const solution = practice.find(exerciseId)?.exercise.solution;
  if (entry !== 'LEARNING' || kind !== 'LISTENING' || !solution) return false;
  return what === 'phoneme'
    ? solution.by === 'order' && solution.pieces.some(({ id: own }) => own === pieceId)
    : what === 'listening';
}
