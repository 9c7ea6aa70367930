import { flag, number, object, orFail, type JsonObject, isJsonObject, anything } from '../base/json';
import { FormatError } from '../base/errors';
import type { Api } from '../foundation/api';

export interface FollowAlongProgress {
  readonly completedRounds: number;
  readonly badgeAwarded: boolean;
}

export interface FollowAlongCompletion extends FollowAlongProgress {
  readonly newlyAwardedBadge: boolean;
}

function progress(answer: JsonObject): FollowAlongProgress {
  const read = orFail(object({ completedRounds: number, badgeAwarded: flag }), '跟读进度格式无效')(answer);
  if (read.completedRounds < 0) throw new FormatError('跟读进度格式无效');
  return { ...read, completedRounds: Math.trunc(read.completedRounds) };
}

/** How often a book was read aloud from its first sentence to its last. */
export class FollowAlongService {
  readonly #api: Api;

  constructor(api: Api) {
    this.#api = api;
  }

  async fetchFollowAlongProgress(bookKey: string): Promise<FollowAlongProgress> {
    const answer = await this.#api.get(`/api/v1/learning/books/${encodeURIComponent(bookKey)}/follow-along`, anything);
    return progress(isJsonObject(answer) ? answer : {});
  }

  async postFollowAlongCompletion(bookKey: string, revisionId: number, sessionId: string): Promise<FollowAlongCompletion> {
    const path = `/api/v1/learning/books/${encodeURIComponent(bookKey)}/follow-along/completions`;
    const answer = await this.#api.post(path, { revisionId, sessionId }, anything);
    const completion = isJsonObject(answer) ? answer : {};
    return {
      ...progress({ ...completion, badgeAwarded: (completion.badgeAwardedAt ?? null) !== null }),
      ...orFail(object({ newlyAwardedBadge: flag }), '跟读完成格式无效')(completion),
    };
  }
}
