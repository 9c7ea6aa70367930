/*
 * Remembers in the device's preferences which way of signing in was used last, under a key that
 * carries the region's storage namespace. AuthState writes the method once a session has begun,
 * and null when one ends, except after a failed login commit.
 */
import { storageNamespaceForRegion, type ServiceRegion } from '../foundation/region';
import { storePreference } from '../foundation/stored-preference';
import type { Preferences } from '../platform/preferences';

/**
 * The type and the check on reading both derive from this list. A stored method that is taken out
 * of it reads as null from then on.
 */
const appAuthLoginMethods = ['sms', 'oauth', 'wechat', 'qq', 'douyin', 'apple', 'huawei', 'google'] as const;

export type AppAuthLoginMethod = (typeof appAuthLoginMethods)[number];

/** How the last sign-in on this device was made, for the page that offers the next one. */
export class LastLoginMethodStore {
  readonly #preferences: Preferences;
  readonly #key: string;

  constructor(preferences: Preferences, region: ServiceRegion) {
    this.#preferences = preferences;
    this.#key = `${storageNamespaceForRegion(region)}_app_auth_last_login_method`;
  }

  readLastLoginMethod(): AppAuthLoginMethod | null {
    const stored = this.#preferences.get(this.#key);
    return appAuthLoginMethods.find((method) => method === stored) ?? null;
  }

  async writeLastLoginMethod(method: AppAuthLoginMethod | null): Promise<void> {
    await storePreference(this.#preferences, this.#key, method, 'Last login method could not be saved');
  }
}
