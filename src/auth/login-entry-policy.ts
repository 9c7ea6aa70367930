import { isJsonObject } from '../base/json';
import { logWarn } from '../foundation/logger';
import type { RemoteConfigStore } from '../foundation/remote-config';

const providers = ['apple', 'sms', 'wechat', 'qq', 'douyin', 'huawei', 'gitee', 'google'] as const;
const placements = ['primary', 'other'] as const;
const modes = ['enabled', 'nativeOnly', 'nativePreferredWebFallback', 'webOnly', 'hidden', 'disabled'] as const;

/** Those that this app knows how to use. The service names more for other apps. */
const supported = ['wechat', 'apple', 'sms', 'huawei'] as const;

export type LoginEntryProvider = (typeof supported)[number];

/** One way to sign in that the operators want to offer. */
export interface LoginEntry {
  readonly provider: LoginEntryProvider;
  /** `other` waits behind a button until the user asks for more. */
  readonly placement: (typeof placements)[number];
  readonly mode: (typeof modes)[number];
}

const configurationKey = 'login.entry.policy.v1';

const defaultLoginEntryPolicy: readonly LoginEntry[] = [
  { provider: 'wechat', placement: 'primary', mode: 'nativeOnly' },
  { provider: 'apple', placement: 'primary', mode: 'nativeOnly' },
  { provider: 'sms', placement: 'primary', mode: 'enabled' },
];

type Configuration = Pick<RemoteConfigStore, 'remoteConfigHasKey' | 'readRemoteConfigObject'>;

/** The ways to sign in that are offered, in the order in which they are shown. A mistake of the service locks out no user. */
export function loadLoginEntryPolicy(config: Configuration): readonly LoginEntry[] {
  const known = config.remoteConfigHasKey(configurationKey);
  const policy = known ? parseLoginEntryPolicy(config.readRemoteConfigObject(configurationKey)) : null;
  if (policy) return policy;
  warn(`use_local_login_entry_default ${known ? 'invalid_policy' : 'missing_policy'}`);
  return defaultLoginEntryPolicy;
}

function parseLoginEntryPolicy(policy: Readonly<Record<string, unknown>> | null): readonly LoginEntry[] | null {
  if (!policy) return reject('not_json');
  const { schemaVersion, entries } = policy;
  if (schemaVersion !== 1) return reject(`schemaVersion=${written(schemaVersion)}`);
  if (!Array.isArray(entries)) return reject('entries');
  const accepted: LoginEntry[] = [];
  for (const element of entries) {
    const entry = parseLoginEntry(element);
    if (!entry) continue;
    if (accepted.some(({ provider }) => provider === entry.provider)) warn(`duplicate_login_entry provider=${entry.provider}`);
    else accepted.push(entry);
  }
  const usable = accepted.some(({ placement, mode }) => placement === 'primary' && mode !== 'hidden' && mode !== 'disabled');
  return usable ? accepted : reject(`unusable_entries count=${accepted.length}`);
}

function parseLoginEntry(element: unknown): LoginEntry | null {
  if (!isJsonObject(element)) {
    warn('invalid_login_entry not_object');
    return null;
  }
  const named = written(element['provider']).trim().toLowerCase();
  const provider = providers.find((known) => known === named);
  const placement = placements.find((known) => known === written(element['placement']).trim().toLowerCase());
  const mode = modes.find((known) => known === written(element['mode']).trim());
  if (!provider || !placement || !mode) {
    warn(
      `invalid_login_entry provider=${written(element['provider'])} placement=${written(element['placement'])} mode=${written(element['mode'])}`,
    );
    return null;
  }
  const usable = supported.find((known) => known === provider);
  if (!usable) {
    warn(`unsupported_login_entry provider=${provider}`);
    return null;
  }
  return { provider: usable, placement, mode };
}

function reject(reason: string): null {
  warn(`invalid_login_entry_policy ${reason}`);
  return null;
}

function written(value: unknown): string {
  if (value === undefined || value === null) return 'null';
  return typeof value === 'object' ? JSON.stringify(value) : String(value as string | number);
}

function warn(message: string): void {
  logWarn('LoginConfig', message);
}
