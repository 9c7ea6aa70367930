import { newActivityId } from '../base/bytes';
import { errorKind, FormatError, StateError } from '../base/errors';
import { anyObject, list, parseJson, type Read } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import { SingleFlight } from '../base/single-flight';
import { Visits, type Visit } from '../base/visits';
import type { Api } from '../foundation/api';
import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';
import type { LoadPreferences } from '../platform/preferences';
import {
  activityResults,
  boundaryEventId,
  kindOf,
  type AudioActivityEvent,
  type AudioActivityKind,
  type AudioActivityRecord,
  type AudioTapEvent,
  type ReadingBoundaryEvent,
} from './audio-activity';

const batchSize = 100;
const soon = 2_000;
const later = 30_000;

const storageKeys: Record<AudioActivityKind, string> = {
  taps: 'fennostrada_audio_taps_v1:',
  boundaries: 'fennostrada_reading_boundaries_v1:',
};

export interface AudioActivityOptions {
  readonly api: Api;
  readonly loadPreferences: LoadPreferences;
  readonly lifecycle: Lifecycle;
  /** Distinguishes the services whose users have the same numbers. */
  readonly apiBaseUrl: string;
  readonly canWriteLearningRecords: () => boolean;
  readonly log: {
    warn(message: string): void;
    error(message: string): void;
  };
}

interface Binding {
  readonly userId: string;
  readonly scope: string;
  readonly visit: Visit;
  readonly restored: Promise<void>;
}

/**
 * Keeps what was heard and read on the device until the service has it: offline, closed in the middle,
 * or with another user signed in since. Recording never makes a screen wait and never fails one.
 */
export class AudioActivitySyncQueue {
  readonly #options: AudioActivityOptions;
  readonly #bindings = new Visits();
  readonly #writes = new SerialQueue();
  #flushing = new SingleFlight<void>();
  #binding: Binding | null = null;
  #pending: readonly AudioActivityRecord[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #cleaning: Promise<void> | undefined;
  #cleanupFailed = false;

  constructor(options: AudioActivityOptions) {
    this.#options = options;
    whenLifecycle(options.lifecycle, ['resumed', 'inactive', 'paused'], () => void this.flush());
  }

  /** Works for this user from now on, beginning with what an earlier run left behind. */
  async bind(userId: string): Promise<void> {
    await this.#cleaning;
    if (this.#cleanupFailed) throw new StateError('Previous audio binding cleanup failed');
    const scope = `${this.#options.apiBaseUrl}:${userId}`;
    if (this.#binding?.scope === scope) return this.#binding.restored;
    this.#release();
    const visit = this.#bindings.begin();
    const restored = this.#restore(scope, visit);
    this.#binding = { userId, scope, visit, restored };
    await restored;
  }

  /** Forgets the user; with `deleteStored` also what the device still holds of them. */
  async unbind(deleteStored: boolean): Promise<void> {
    await this.#cleaning;
    const binding = this.#binding;
    this.#release();
    if (!binding) return;
    const cleaning = this.#clean(binding, deleteStored);
    // Whoever waits only for its end hears of a failure through the flag.
    this.#cleaning = cleaning.catch(() => undefined).then(() => (this.#cleaning = undefined));
    await cleaning;
  }

  recordAudioTap(tap: AudioTapEvent): void {
    void this.#enqueue(tap, newActivityId());
  }

  /**
   * Records the phases of one read-aloud session, for the user it began with: once somebody else is bound,
   * what it still says is dropped.
   */
  readingSession(): (boundary: ReadingBoundaryEvent) => void {
    const binding = this.#binding;
    return (boundary) => {
      if (binding && this.#binding === binding) void this.#enqueue(boundary, boundaryEventId(boundary));
    };
  }

  /** Sends what waits now. Never fails; what could not be sent waits for the next time. */
  flush(): Promise<void> {
    return this.#flushing.join(async () => {
      const binding = this.#binding;
      if (!binding) return;
      try {
        await binding.restored;
        for (const kind of ['taps', 'boundaries'] as const) {
          if (!binding.visit.over && this.#options.canWriteLearningRecords()) await this.#send(kind, binding);
        }
      } catch (error) {
        if (!binding.visit.over) this.#options.log.error(`音频活动同步待重试：${errorKind(error)}`);
      }
      if (!binding.visit.over) this.#schedule(later);
    });
  }

  #release(): void {
    this.#bindings.end();
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#binding = null;
    this.#pending = [];
    this.#flushing = new SingleFlight();
  }

  async #restore(scope: string, visit: Visit): Promise<void> {
    await this.#writes.idle();
    const preferences = await this.#options.loadPreferences();
    if (visit.over) return;
    for (const prefix of Object.values(storageKeys)) {
      const stored = preferences.get(prefix + scope);
      if (stored === undefined) continue;
      try {
        const records = list(anyObject)(parseJson(String(stored)));
        this.#pending = [...this.#pending, ...(records as unknown as readonly AudioActivityRecord[])];
      } catch (error) {
        // One damaged entry must not stop everything that is recorded after it.
        this.#options.log.error(`音频记录恢复失败：${errorKind(error)}`);
        await preferences.remove(prefix + scope);
        if (visit.over) return;
      }
    }
    this.#schedule(soon);
  }

  async #enqueue(event: AudioActivityEvent, eventId: string): Promise<void> {
    const binding = this.#binding;
    if (!binding || !this.#options.canWriteLearningRecords()) return;
    const record = { ...event, eventId, occurredAt: new Date().toISOString() };
    try {
      await binding.restored;
      if (binding.visit.over) return;
      this.#pending = [...this.#pending, record];
      await this.#store(kindOf(record), binding);
    } catch (error) {
      this.#options.log.error(`音频活动记录保存失败：${errorKind(error)}`);
    }
    if (!binding.visit.over) this.#schedule(soon);
  }

  #store(kind: AudioActivityKind, binding: Binding): Promise<void> {
    const records = JSON.stringify(this.#pending.filter((record) => kindOf(record) === kind));
    return this.#writes.run(async () => {
      const preferences = await this.#options.loadPreferences();
      if (!(await preferences.set(storageKeys[kind] + binding.scope, records))) throw new StateError('音频记录未能落盘');
    });
  }

  #schedule(wait: number): void {
    if (this.#timer !== undefined || !this.#binding || this.#pending.length === 0) return;
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      void this.flush();
    }, wait);
  }

  async #send(kind: AudioActivityKind, binding: Binding): Promise<void> {
    for (;;) {
      const batch = this.#pending.filter((record) => kindOf(record) === kind).slice(0, batchSize);
      if (batch.length === 0) return;
      const results = await this.#post(kind, batch, binding);
      if (binding.visit.over) return;
      const answered = new Set(results.map((result) => result.eventId));
      if (
        results.length !== batch.length ||
        answered.size !== batch.length ||
        !batch.every((record) => answered.has(record.eventId))
      ) {
        throw new FormatError('音频活动确认不完整');
      }
      const refused = results.filter((result) => result.status !== 'ACCEPTED').length;
      if (refused > 0) this.#options.log.warn(`${refused} 条音频记录未通过服务端来源校验`);
      this.#pending = this.#pending.filter((record) => kindOf(record) !== kind || !answered.has(record.eventId));
      await this.#store(kind, binding);
      if (binding.visit.over) return;
    }
  }

  #post(
    kind: AudioActivityKind,
    batch: readonly AudioActivityRecord[],
    { userId }: Binding,
  ): Promise<Read<typeof activityResults>> {
    const ownerUserId = Number(userId);
    if (kind === 'taps')
      return this.#options.api.post('/api/v1/learning/audio-taps', { ownerUserId, taps: batch }, activityResults);
    const events = batch.map(({ eventId, ...event }) => event);
    return this.#options.api.post('/api/v1/learning/reading-boundaries', { ownerUserId, events }, activityResults);
  }

  async #clean({ scope, restored }: Binding, deleteStored: boolean): Promise<void> {
    this.#cleanupFailed = true;
    await restored.catch(() => undefined);
    await this.#writes.idle();
    if (deleteStored) {
      const preferences = await this.#options.loadPreferences();
      for (const prefix of Object.values(storageKeys)) {
        if (!(await preferences.remove(prefix + scope))) throw new StateError('音频记录未能清理');
      }
    }
    this.#cleanupFailed = false;
  }
}
