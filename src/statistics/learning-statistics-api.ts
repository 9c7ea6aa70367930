import { FormatError } from '../base/errors';
import { isJsonObject, type Reader } from '../base/json';
import { withTimeout } from '../base/timing';
import { serverErrorCodeOf } from '../foundation/api-errors';
import type { Core } from '../foundation/core';
import { writeInstant, type Day } from './calendar';
import { parseDailyLearningLogPage, type DailyLearningLogPage } from './daily-log';
import { parseLearningStatistics, type LearningStatisticsSnapshot } from './learning-statistics';
import type { WindowDays } from './snapshot';

/** How long the own statistics wait for what a child has just done and the service doesn't know yet. */
const activityWaitMs = 2_000;

export interface StatisticsSource extends Pick<Core, 'api' | 'region' | 'reachable'> {
  /** Sends what was heard, read aloud and answered. */
  readonly flushActivity: () => Promise<unknown>;
}

/** The statistics of one learner: of the user, or of an account that shares them with the user. */
export class LearningStatisticsApi {
  readonly shareId: string | null;
  readonly #source: StatisticsSource;
  readonly #version: 1 | 2;

  constructor(source: StatisticsSource, shareId: string | null = null) {
    this.#source = source;
    this.shareId = shareId;
    this.#version = source.region === 'GLOBAL' ? 2 : 1;
  }

  async fetchLearningStatistics(days: WindowDays): Promise<LearningStatisticsSnapshot> {
    const { flushActivity, reachable } = this.#source;
    if (this.shareId === null) await withTimeout(flushActivity(), activityWaitMs).catch(() => undefined);
    const snapshot = await this.#get('', { days }, parseLearningStatistics, '学习统计响应为空');
    if (snapshot.window.days !== days) throw new FormatError('学习统计响应与请求时间范围不一致');
    const byBook = snapshot.byBook.map((book) => ({ ...book, coverUrl: book.coverUrl && reachable(book.coverUrl) }));
    return { ...snapshot, byBook };
  }

  /** The log that belongs to a snapshot: what has come in since isn't in it. */
  async fetchDailyLog(
    { asOf, timezone }: LearningStatisticsSnapshot,
    date: Day,
    cursor: string | null,
  ): Promise<DailyLearningLogPage> {
    const asked = { date, asOf: writeInstant(asOf), cursor };
    const page = await this.#get('/daily-log', asked, parseDailyLearningLogPage, '学习日志响应为空');
    if (page.date !== date || page.asOf !== asOf) throw new FormatError('日志日期与请求不一致');
    if (page.timezone !== timezone) throw new FormatError('日志日期或快照不一致');
    return page;
  }

  #get<T extends { readonly schemaVersion: 1 | 2 }>(
    path: string,
    query: Readonly<Record<string, string | number | null>>,
    read: Reader<T>,
    emptyFault: string,
  ): Promise<T> {
    const { shareId } = this;
    const checked: Reader<T> = (answer) => {
      // Figures must never appear under another learner's name.
      if (shareId !== null && !(isJsonObject(answer) && answer['shareId'] === shareId)) {
        throw new FormatError('当前服务未返回所选账号的统计，请稍后重试');
      }
      if ((answer ?? null) === null) throw new FormatError(emptyFault);
      const document = read(answer);
      if (document.schemaVersion !== this.#version) throw new FormatError('GLOBAL statistics require v2');
      return document;
    };
    return this.#source.api.get(`/api/v${this.#version}/learning/statistics${path}`, checked, { query: { shareId, ...query } });
  }
}

/** Whether either side has ended the share. */
export function isShareUnavailableError(error: unknown): boolean {
  return serverErrorCodeOf(error) === 'STATISTICS_SHARE_UNAVAILABLE';
}
