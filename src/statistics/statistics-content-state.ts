import { Loader, type Loaded } from '../base/loader';
import { Store, type Observable } from '../base/store';
import type { Day } from './calendar';
import type { DailyLearningLogPage } from './daily-log';
import type { LearningStatisticsSnapshot } from './learning-statistics';
import { isShareUnavailableError, type LearningStatisticsApi } from './learning-statistics-api';
import type { WindowDays } from './snapshot';

/** The statistics of one learner, as a page shows them. */
export class StatisticsContentState {
  readonly #api: LearningStatisticsApi;
  readonly #onShareUnavailable: () => void;
  readonly #windowDays = new Store<WindowDays>(30);
  /** A window that was shown once is there at once when it is chosen again. */
  readonly #seen = new Map<WindowDays, LearningStatisticsSnapshot>();
  readonly snapshot = new Loader<LearningStatisticsSnapshot>(async (visit) => {
    const days = this.#windowDays.get();
    try {
      const snapshot = await this.#api.fetchLearningStatistics(days);
      if (!visit.over) this.#seen.set(days, snapshot);
      return snapshot;
    } catch (failure) {
      if (!visit.over) this.#keepWhatMayBeSeen(failure);
      throw failure;
    }
  });

  constructor(api: LearningStatisticsApi, onShareUnavailable: () => void) {
    this.#api = api;
    this.#onShareUnavailable = onShareUnavailable;
  }

  get isShared(): boolean {
    return this.#api.shareId !== null;
  }

  get state(): Observable<Loaded<LearningStatisticsSnapshot>> {
    return this.snapshot.state;
  }

  get selectedWindowDays(): Observable<WindowDays> {
    return this.#windowDays;
  }

  loadStatisticsForWindow(): Promise<void> {
    return this.snapshot.reload();
  }

  /** False when it can't be loaded and the other one stays. */
  async selectStatisticsWindow(days: WindowDays): Promise<boolean> {
    if (days === this.#windowDays.get()) return true;
    this.#windowDays.set(days);
    this.snapshot.change((shown) => this.#seen.get(days) ?? shown);
    await this.loadStatisticsForWindow();
    const { content, failure, loading } = this.state.get();
    return loading || failure === null || content === null;
  }

  /** The log of a day as it was when the snapshot was taken. */
  async fetchDailyLog(snapshot: LearningStatisticsSnapshot, day: Day, cursor: string | null): Promise<DailyLearningLogPage> {
    try {
      return await this.#api.fetchDailyLog(snapshot, day, cursor);
    } catch (failure) {
      this.#noticeEndOfShare(failure);
      throw failure;
    }
  }

  #keepWhatMayBeSeen(failure: unknown): void {
    if (!this.isShared) {
      // The figures that stay are those of the other window.
      this.#windowDays.update((chosen) => this.state.get().content?.window.days ?? chosen);
      return;
    }
    // The other account may have ended the share, so that the user must not see the figures any more.
    this.#seen.clear();
    this.snapshot.fail(failure);
    this.#noticeEndOfShare(failure);
  }

  #noticeEndOfShare(failure: unknown): void {
    if (this.isShared && isShareUnavailableError(failure)) this.#onShareUnavailable();
  }
}
