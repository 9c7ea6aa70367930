import { anyObject, object, optional, orFail, text, type Read } from '../base/json';
import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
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

export interface ProfileState {
  /** The last one that came, also while a newer one is on its way. */
  readonly profile: UserProfile | null;
  /** Why the last try failed. */
  readonly failure: unknown;
}

const unknown: ProfileState = { profile: null, failure: null };

/** The guardian's own profile, as every page of the account shows it. */
export class UserProfileApi {
  readonly #api: Api;
  readonly #state = new Store(unknown);
  readonly #visits = new Visits();

  constructor(api: Api) {
    this.#api = api;
  }

  get state(): Observable<ProfileState> {
    return this.#state;
  }

  /** Never fails: what went wrong stands in the state. */
  async loadUserProfile(): Promise<void> {
    const visit = this.#visits.begin();
    try {
      const profile = fields(await this.#api.get('/api/user/profile', orFail(anyObject, '个人资料响应格式异常')));
      if (!visit.over) this.#state.set({ profile, failure: null });
    } catch (failure) {
      if (!visit.over) this.#state.update(({ profile }) => ({ profile, failure }));
    }
  }

  /** For the end of a session: nothing of this user may be seen by the next. */
  forget(): void {
    this.#visits.end();
    this.#state.set(unknown);
  }
}
