import { anyObject, object, optional, orFail, text, type Read } from '../base/json';
import { Loader } from '../base/loader';
import type { Api } from '../foundation/api';

const fields = object({
  username: optional(text),
  phone: optional(text),
  email: optional(text),
  currentLoginProvider: optional(text),
  avatarUrl: optional(text),
});

/** What the service knows of the signed-in guardian. */
export type UserProfile = Read<typeof fields>;

/** The guardian's own profile, as every page of the account shows it. */
export class UserProfileApi {
  readonly profile = new Loader(() => this.loadUserProfile());
  readonly #api: Api;

  constructor(api: Api) {
    this.#api = api;
  }

  async loadUserProfile(): Promise<UserProfile> {
    return fields(await this.#api.get('/api/user/profile', orFail(anyObject, '个人资料响应格式异常')));
  }
}
