import { SingleFlight } from '../base/single-flight';
import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';

export type ClientLogEvent = Readonly<Record<string, unknown>>;

const mostQueued = 200;
const mostInBatch = 20;
/** In bytes, with room for what is sent around the events. */
const largestBatch = 30_720;
const envelopeSize = 1024;
const flushDelay = 3000;
const shortestPause = 5000;
const longestPause = 300_000;

type LogBatchOutcome = 'accepted' | 'dropped' | 'retry' | 'disable';

/** 0 stands for no answer. */
function outcomeOf(status: number): LogBatchOutcome {
  if ([204, 401, 403, 404, 405].includes(status)) return 'disable';
  if (status === 0 || status === 408 || status === 429 || status >= 500) return 'retry';
  return status >= 200 && status < 300 ? 'accepted' : 'dropped';
}

interface QueuedEvent {
  readonly event: ClientLogEvent;
  readonly size: number;
}

/**
 * Sends events in batches, waits longer and longer for a service in trouble, and ends for good when the
 * service wants none. Events live in memory only.
 */
export class ClientLogUploadQueue {
  readonly #send: (events: readonly ClientLogEvent[]) => Promise<number>;
  readonly #upload = new SingleFlight<void>();
  readonly #stopWatching: () => void;
  #queue: QueuedEvent[] = [];
  /** Until the next batch: a moment for more events to come, or the pause after a failure. */
  #timer: ReturnType<typeof setTimeout> | undefined;
  #pausing = false;
  #failures = 0;
  #over = false;

  /** `send` gives the status of the answer. */
  constructor(send: (events: readonly ClientLogEvent[]) => Promise<number>, lifecycle: Lifecycle) {
    this.#send = send;
    this.#stopWatching = whenLifecycle(lifecycle, ['paused', 'hidden', 'detached'], () => void this.flush());
  }

  enqueue(event: ClientLogEvent): void {
    const size = new TextEncoder().encode(JSON.stringify(event)).length;
    if (this.#over || size + envelopeSize > largestBatch) return;
    this.#queue = [...this.#queue, { event, size }].slice(-mostQueued);
    if (this.#pausing) return;
    if (this.#queue.length >= mostInBatch) void this.flush();
    else if (!this.#timer) this.#flushIn(flushDelay);
  }

  /** Sends what is queued, unless the service has been given a pause. */
  async flush(): Promise<void> {
    if (!this.#pausing) await this.#upload.join(() => this.#sendAll());
  }

  /** Forgets what is queued and takes nothing more. */
  dispose(): void {
    this.#over = true;
    this.#queue = [];
    this.#stopTimer();
    this.#stopWatching();
  }

  async #sendAll(): Promise<void> {
    this.#stopTimer();
    while (this.#queue.length > 0) {
      const batch = this.#takeBatch();
      const outcome = outcomeOf(await this.#send(batch.map(({ event }) => event)).catch(() => 0));
      if (this.#over) return;
      if (outcome === 'disable') return this.dispose();
      if (outcome === 'retry') {
        this.#queue = [...batch, ...this.#queue].slice(-mostQueued);
        this.#pausing = true;
        return this.#flushIn(Math.min(longestPause, shortestPause * 2 ** this.#failures++));
      }
      if (outcome === 'accepted') this.#failures = 0;
    }
  }

  #takeBatch(): readonly QueuedEvent[] {
    let size = envelopeSize;
    const end = this.#queue.findIndex((next, index) => {
      size += next.size + 1;
      return index === mostInBatch || (index > 0 && size > largestBatch);
    });
    return this.#queue.splice(0, end < 0 ? this.#queue.length : end);
  }

  #flushIn(milliseconds: number): void {
    this.#stopTimer();
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      this.#pausing = false;
      void this.flush();
    }, milliseconds);
  }

  #stopTimer(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
