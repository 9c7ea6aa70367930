import { Loader } from '../base/loader';
import { MorePages } from '../base/more-pages';
import type { Day } from './calendar';
import type { DailyLearningLogPage } from './daily-log';

export interface DailyLogDayState {
  readonly log: Loader<DailyLearningLogPage>;
  readonly more: MorePages<DailyLearningLogPage>;
}

/** The logs of single days. Each is fetched once, when it is first shown. */
export class DayLogs {
  readonly #fetch: (day: Day, cursor: string | null) => Promise<DailyLearningLogPage>;
  readonly #days = new Map<Day, DailyLogDayState>();

  constructor(fetch: (day: Day, cursor: string | null) => Promise<DailyLearningLogPage>) {
    this.#fetch = fetch;
  }

  of(day: Day): DailyLogDayState {
    const known = this.#days.get(day);
    if (known) return known;
    const log = new Loader(() => this.#fetch(day, null));
    const opened = {
      log,
      more: new MorePages(
        log,
        (cursor) => this.#fetch(day, cursor),
        ({ groupKey }) => groupKey,
      ),
    };
    this.#days.set(day, opened);
    return opened;
  }
}
