import type { ReadingBoundaryEvent, ReadingBoundaryPhase } from '../audio/audio-activity';
import { newActivityId } from '../base/bytes';
import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
import { ApiRequestError } from '../foundation/api';
import { isRefusedForGood } from '../foundation/api-errors';
import { logDebug } from '../foundation/logger';
import type { FollowAlongService } from './follow-along-service';
import type { PageAudio } from './page-audio';
import { followAlongWaitDuration, playableSentences, type PlayableSentence } from './playable-sentences';
import type { ReaderModel } from './reader-model';

export type FollowAlongSessionState = 'inactive' | 'playing' | 'waiting' | 'paused' | 'completed';

export interface FollowAlongState {
  readonly session: FollowAlongSessionState;
  /** The sentence that sounds, waits to be repeated, or at which the session goes on. */
  readonly sentence: PlayableSentence | null;
  /** Null until the service has sent it. */
  readonly completedRounds: number | null;
  /** The round that ended last was read from the first sentence on: only such a round counts. */
  readonly lastRoundCounts: boolean;
}

export interface FollowAlongOptions {
  readonly bookKey: string;
  readonly audio: PageAudio;
  readonly service: FollowAlongService;
  readonly recordBoundary: (boundary: ReadingBoundaryEvent) => void;
  /** The sentence a child looks at, for a session that begins in the middle of the book. */
  readonly sentenceAtReadingLine: (sentences: readonly PlayableSentence[]) => PlayableSentence | null;
  readonly onSentence: (sentence: PlayableSentence) => void;
  readonly onProgress: (progress: { readonly badgeAwarded: boolean; readonly newlyAwardedBadge: boolean }) => void;
  readonly onCannotPlay: () => void;
  readonly report: (error: unknown, context: string) => void;
}

interface Session {
  readonly id: string;
  readonly revisionId: number;
  readonly fromFirst: boolean;
  started: boolean;
}

/** Reads a book aloud sentence by sentence and leaves time to repeat each one. */
export class FollowAlong {
  readonly #options: FollowAlongOptions;
  readonly #state = new Store<FollowAlongState>({
    session: 'inactive',
    sentence: null,
    completedRounds: null,
    lastRoundCounts: false,
  });
  readonly #waits = new Visits();
  #revisionId = 0;
  #sentences: readonly PlayableSentence[] = [];
  #session: Session | null = null;
  #fromTheBeginning = false;
  #countsRounds = true;
  readonly #stopListening: () => void;
  #disposed = false;

  constructor(options: FollowAlongOptions) {
    this.#options = options;
    this.#stopListening = options.service.counted.subscribe(() => this.#counted());
  }

  get state(): Observable<FollowAlongState> {
    return this.#state;
  }

  get sentences(): readonly PlayableSentence[] {
    return this.#sentences;
  }

  /** A session stays where it was if the book, in another language, still has that sentence. */
  setContent(model: ReaderModel | null): void {
    this.#revisionId = model?.revisionId ?? 0;
    this.#sentences = model ? playableSentences(model) : [];
    if (!model) return;
    const at = this.#state.get().sentence?.sentence.sentenceId;
    const sentence = this.#sentences.find((candidate) => candidate.sentence.sentenceId === at) ?? null;
    this.#change({ sentence });
    if (at !== undefined && !sentence) this.stopFollowAlong();
  }

  startFollowAlong(): void {
    const { session: before, sentence: last } = this.#state.get();
    const [first] = this.#sentences;
    if (this.#disposed || !first || before === 'playing' || before === 'waiting') return;
    const fresh = before === 'completed' || this.#fromTheBeginning;
    const from = fresh ? first : (last ?? this.#options.sentenceAtReadingLine(this.#sentences) ?? first);
    this.#fromTheBeginning = false;
    if (before === 'completed' || !this.#session) {
      this.#session = {
        id: newActivityId(),
        revisionId: this.#revisionId,
        fromFirst: from === first,
        started: false,
      };
    }
    this.#playFollowAlongSentence(from);
  }

  /** Keeps the place; `startFollowAlong` goes on from there. */
  pauseFollowAlong(): void {
    const { session } = this.#state.get();
    if (session !== 'playing' && session !== 'waiting') return;
    this.#waits.end();
    this.#options.audio.stopPageAudio();
    this.#change({ session: 'paused' });
  }

  /** Ends the session; the next one begins at the first sentence. */
  stopFollowAlong(): void {
    const { session } = this.#state.get();
    if (session === 'playing' || session === 'waiting') this.#options.audio.stopPageAudio();
    this.#waits.end();
    this.#reportFollowAlongEnded();
    this.#fromTheBeginning = true;
    this.#change({ session: 'inactive', sentence: null });
  }

  /** For a child who looks at another part of the book: the session falls silent, but can go on. */
  suspendFollowAlong(): void {
    this.pauseFollowAlong();
    if (this.#state.get().session === 'paused') this.#change({ session: 'inactive' });
  }

  async loadFollowAlongProgress(): Promise<void> {
    try {
      const { completedRounds, badgeAwarded } = await this.#options.service.fetchFollowAlongProgress(this.#options.bookKey);
      if (!this.#disposed) this.#change({ completedRounds });
      this.#options.onProgress({ badgeAwarded, newlyAwardedBadge: false });
    } catch (error) {
      // A service that doesn't count rounds isn't told of them either.
      if (error instanceof ApiRequestError && error.status === 404 && isRefusedForGood(error)) {
        this.#countsRounds = false;
        logDebug('FollowAlong', 'Follow-along progress API is unavailable for this backend.');
      } else this.#options.report(error, '加载全文跟读进度时');
    }
  }

  dispose(): void {
    this.#disposed = true;
    this.#stopListening();
    this.#waits.end();
  }

  #playFollowAlongSentence(sentence: PlayableSentence): void {
    this.#waits.end();
    this.#change({ session: 'playing', sentence });
    this.#options.onSentence(sentence);
    this.#options.audio.playReaderSentence(sentence, {
      started: () => this.#report('STARTED'),
      ended: () => this.#beginFollowAlongWait(sentence),
      paused: () => this.pauseFollowAlong(),
      failed: (error) => {
        if (error !== undefined) this.#options.report(error, '串行执行阅读音频操作时');
        // Without this the session would stay silent for ever, as if it were still reading.
        this.#change({ session: 'paused' });
        this.#options.onCannotPlay();
      },
    });
  }

  #beginFollowAlongWait(sentence: PlayableSentence): void {
    const visit = this.#waits.begin();
    this.#change({ session: 'waiting' });
    const timer = setTimeout(() => this.#advanceFollowAlong(sentence), followAlongWaitDuration(sentence));
    visit.signal.addEventListener('abort', () => clearTimeout(timer));
  }

  #advanceFollowAlong({ index }: PlayableSentence): void {
    const next = this.#sentences[index + 1];
    if (next) return this.#playFollowAlongSentence(next);
    const session = this.#session;
    this.#reportFollowAlongEnded();
    const revisionId = this.#revisionId;
    const counts = session !== null && session.fromFirst && this.#countsRounds && revisionId > 0;
    this.#change({ session: 'completed', sentence: null, lastRoundCounts: counts });
    if (counts) {
      this.#options.service.reportRound({ bookKey: this.#options.bookKey, revisionId, sessionId: session.id });
    }
  }

  /** The service has counted a round: the one that has just ended, or an older one that had to wait. */
  #counted(): void {
    const round = this.#options.service.counted.get();
    if (round?.bookKey !== this.#options.bookKey) return;
    this.#change({ completedRounds: round.completedRounds });
    this.#options.onProgress(round);
  }

  #reportFollowAlongEnded(): void {
    if (this.#session?.started) this.#report('ENDED');
    this.#session = null;
  }

  #report(phase: ReadingBoundaryPhase): void {
    const session = this.#session;
    if (!session || session.revisionId <= 0 || (phase === 'STARTED' && session.started)) return;
    session.started = true;
    this.#options.recordBoundary({
      sessionId: session.id,
      bookKey: this.#options.bookKey,
      revisionId: session.revisionId,
      phase,
    });
  }

  #change(change: Partial<FollowAlongState>): void {
    if (!this.#disposed) this.#state.update((state) => ({ ...state, ...change }));
  }
}
