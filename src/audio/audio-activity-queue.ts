import { newActivityId } from '../base/bytes';
import { errorKind, FormatError } from '../base/errors';
import type { Core } from '../foundation/core';
import { canWriteLearningRecords } from '../foundation/feature-flags';
import { logError, logWarn } from '../foundation/logger';
import { Outbox, storedList } from '../foundation/outbox';
import {
  activityResults,
  boundaryEventId,
  recorded,
  type AudioTapEvent,
  type ReadingBoundaryEvent,
  type Recorded,
} from './audio-activity';

const failures = {
  restoring: '音频记录恢复失败',
  saving: '音频活动记录保存失败',
  sending: '音频活动同步待重试',
};

/** Tells the service what one user heard and read aloud. */
export class AudioActivitySyncQueue {
  readonly #core: Core;
  readonly #taps: Outbox<Recorded<AudioTapEvent>>;
  readonly #boundaries: Outbox<Recorded<ReadingBoundaryEvent>>;

  constructor(core: Core) {
    this.#core = core;
    this.#taps = this.#outbox('fennostrada_audio_taps_v1', (taps) => this.#postAudioActivityBatch('audio-taps', { taps }, taps));
    this.#boundaries = this.#outbox('fennostrada_reading_boundaries_v1', async (batch) => {
      await this.#taps.flush();
      const events = batch.map(({ eventId, ...event }) => event);
      return this.#postAudioActivityBatch('reading-boundaries', { events }, batch);
    });
  }

  recordAudioTap(tap: AudioTapEvent): void {
    this.#enqueueAudioActivity(this.#taps, tap, newActivityId());
  }

  recordReadingBoundary(boundary: ReadingBoundaryEvent): void {
    this.#enqueueAudioActivity(this.#boundaries, boundary, boundaryEventId(boundary));
  }

  /** Sends what waits. Never fails. */
  async flushAudioActivity(): Promise<void> {
    await Promise.all([this.#taps.flush(), this.#boundaries.flush()]);
  }

  /** For a sign-out: fails when something could not be sent. */
  async sendAll(): Promise<void> {
    await Promise.all([this.#taps.sendAll(), this.#boundaries.sendAll()]);
  }

  #outbox<Event>(
    name: string,
    send: (batch: readonly Recorded<Event>[]) => Promise<readonly Recorded<Event>[]>,
  ): Outbox<Recorded<Event>> {
    const { records, apiBaseUrl, userId } = this.#core;
    return new Outbox(this.#core, {
      work: 'progress',
      storage: storedList(records, `${name}:${apiBaseUrl}:${userId}`, recorded<Event>()),
      send,
      report: (error, during) => logError('AudioTap', `${failures[during]}：${errorKind(error)}`),
    });
  }

  #enqueueAudioActivity<Event>(outbox: Outbox<Recorded<Event>>, event: Event, eventId: string): void {
    const { userId, flags, serviceTime } = this.#core;
    if (userId !== null && canWriteLearningRecords(flags())) {
      outbox.add({ ...event, eventId, occurredAt: new Date(serviceTime()).toISOString() });
    }
  }

  /** An event that the service refuses counts as sent, too. The batch stays here only if the answer isn't about it. */
  async #postAudioActivityBatch(name: string, body: object, batch: readonly Recorded<unknown>[]): Promise<readonly never[]> {
    const { api, userId } = this.#core;
    const content = { ownerUserId: BigInt(userId ?? 0), ...body };
    const results = await api.post(`/api/v1/learning/${name}`, content, activityResults, { unasked: true });
    const answered = new Set(results.map(({ eventId }) => eventId));
    if (results.length !== batch.length || !batch.every(({ eventId }) => answered.has(eventId))) {
      throw new FormatError('音频活动确认不完整');
    }
    const refused = results.filter(({ status }) => status !== 'ACCEPTED').length;
    if (refused > 0) logWarn('AudioTap', `${refused} 条音频记录未通过服务端来源校验`);
    return [];
  }
}
