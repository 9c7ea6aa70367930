import { FormatError } from '../base/errors';
import { flag, object, optional, orFail, readUtcTimestamp, text, type Read, type Reader } from '../base/json';
import { Loader } from '../base/loader';
import type { Api } from '../foundation/api';
import { payloadOf } from '../foundation/api-errors';
import { withoutSignature } from '../ui/picture';
import { settle } from './lost-answers';

export const trimmed: Reader<string | null> = (value, path) => optional(text)(value, path)?.trim() ?? null;

/** Milliseconds since 1970; null for a time that is missing or can't be read. */
export const parseOptionalDateTime: Reader<number | null> = (value, path) =>
  readUtcTimestamp(trimmed(value, path))?.getTime() ?? null;

const fields = object({
  username: optional(text),
  phone: optional(text),
  phoneVerified: optional(flag),
  pendingPhone: optional(text),
  pendingPhoneExpiresAt: parseOptionalDateTime,
  phoneChangeRequestId: optional(text),
  email: optional(text),
  emailVerified: optional(flag),
  pendingEmail: optional(text),
  /** The primary way to sign in. */
  provider: optional(text),
  currentLoginProvider: optional(text),
  avatarUrl: trimmed,
});

/** What the service knows of the signed-in guardian. */
export type UserProfile = Read<typeof fields>;

/** Some services put the answers about an account into two envelopes, and the client has taken off one. */
export const inEnvelope =
  <T>(read: Reader<T>): Reader<T> =>
  (value, path) =>
    read(payloadOf(value), path);

export const parseUserProfileResponse: Reader<UserProfile> = orFail(inEnvelope(fields), '个人资料响应格式异常');

/** Older services tell numbers and addresses only once they are verified. */
export const isPhoneVerified = ({ phone, phoneVerified }: UserProfile): boolean =>
  Boolean(phone?.trim()) && phoneVerified !== false;
export const isEmailVerified = ({ email, emailVerified }: UserProfile): boolean =>
  Boolean(email?.trim()) && emailVerified !== false;

export const isExpired = (time: number | null, now: number): boolean => time !== null && time <= now;

/** Whether another number waits to be proven. */
export const hasPendingPhoneChange = ({ pendingPhone, pendingPhoneExpiresAt }: UserProfile, now: number): boolean =>
  Boolean(pendingPhone?.trim()) && !isExpired(pendingPhoneExpiresAt, now);

/** The guardian's own profile, as every page of the account shows it. */
export class UserProfileApi {
  readonly profile = new Loader(() => this.loadUserProfile());
  readonly #api: Api;

  constructor(api: Api) {
    this.#api = api;
  }

  loadUserProfile(): Promise<UserProfile> {
    return this.#api.get('/api/user/profile', parseUserProfileResponse);
  }

  async updateUsername(username: string): Promise<void> {
    await this.#change(
      () => this.#api.put('/api/user/profile', { username }, parseUserProfileResponse),
      (profile) => profile.username === username,
    );
  }

  async uploadAvatar(picture: Blob, fileName: string): Promise<void> {
    if (picture.size === 0) throw new FormatError('头像文件为空');
    const body = new FormData();
    body.append('file', picture, fileName.trim() || 'avatar.jpg');
    const address = ({ avatarUrl }: UserProfile) => withoutSignature(avatarUrl ?? '');
    // Another device may have changed the picture since the profile was shown: that is not this one.
    const before = address(await this.loadUserProfile());
    await this.#change(
      () => this.#api.post('/api/user/avatar', body, parseUserProfileResponse),
      (profile) => address(profile) !== before,
    );
  }

  /** Loads the profile, and returns it if the condition holds. */
  async profileIf(holds: (profile: UserProfile) => boolean): Promise<UserProfile | null> {
    const profile = await this.loadUserProfile();
    return holds(profile) ? profile : null;
  }

  async #change(send: () => Promise<UserProfile>, holds: (profile: UserProfile) => boolean): Promise<void> {
    this.profile.show(await settle(send, () => this.profileIf(holds)));
  }
}
