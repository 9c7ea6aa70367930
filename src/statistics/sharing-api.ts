import { anyObject, anything, id, list, object, orFail, readUtcTimestamp, text, type Read } from '../base/json';
import { ApiRequestError, type Api } from '../foundation/api';
import { describeErrorForUser, serverErrorCodeOf } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { field, objectsOf } from './field-readers';

const answer = objectsOf(orFail(anyObject, '统计授权响应为空'));

const shareAccountFields = { shareId: text, userId: id, displayName: text };
const parseStatisticsShareAccount = answer(shareAccountFields);

/** The other side of a share. */
export type StatisticsShareAccount = Read<typeof parseStatisticsShareAccount>;

/** A name can hold characters that change the direction of writing. They must not change that of the number after it. */
export const shareAccountName = ({ displayName, userId }: StatisticsShareAccount): string =>
  `\u2068${displayName}\u2069 · #${userId}`;

const parseStatisticsSharingLists = answer({
  viewing: list(object(shareAccountFields)),
  viewers: list(object(shareAccountFields)),
});

/** Whose statistics the user may see, and who may see theirs. */
export type StatisticsSharingLists = Read<typeof parseStatisticsSharingLists>;

const time = (value: unknown) => (typeof value === 'string' ? readUtcTimestamp(value)?.getTime() : undefined);

const issuedCode = answer({ id: text, code: text, expiresAt: field(time, 'expiresAt 格式不合法') });

/** Opens the user's statistics to the first account that enters it. */
export type IssuedShareCode = Read<typeof issuedCode>;

const sharingPath = '/api/v1/learning/statistics/sharing';

export class StatisticsSharingApi {
  readonly #api: Api;

  constructor(api: Api) {
    this.#api = api;
  }

  fetchSharingOverview(): Promise<StatisticsSharingLists> {
    return this.#api.get(sharingPath, parseStatisticsSharingLists);
  }

  issueShareCode(): Promise<IssuedShareCode> {
    return this.#api.post(`${sharingPath}/codes`, { consentVersion: 'statistics-sharing-v1' }, issuedCode);
  }

  async revokeShareCode(code: IssuedShareCode): Promise<void> {
    await this.#api.delete(`${sharingPath}/codes/${encodeURIComponent(code.id)}`, undefined, anything);
  }

  acceptShareCode(typed: string): Promise<StatisticsShareAccount> {
    return this.#api.post(
      `${sharingPath}/accept`,
      { code: typed.replace(/\s+/g, '').toUpperCase() },
      parseStatisticsShareAccount,
    );
  }

  /** Either side may end it. */
  async removeShare(shareId: string): Promise<void> {
    await this.#api.delete(`${sharingPath}/${encodeURIComponent(shareId)}`, undefined, anything);
  }
}

const { currentText } = textsOf('statistics');

export function sharingErrorMessageOf(failure: unknown): string {
  const { errors, unavailable } = currentText().sharing;
  const code = serverErrorCodeOf(failure) ?? '';
  if (Object.hasOwn(errors, code)) return errors[code as keyof typeof errors];
  return failure instanceof ApiRequestError && failure.status === 404 ? unavailable : describeErrorForUser(failure);
}
