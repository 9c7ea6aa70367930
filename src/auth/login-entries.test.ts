/*
 * Checks the way from the service's policy to the sign-in buttons: which entries are accepted,
 * when the built-in list steps in, what a device and region leave of it, and when the terms must
 * be ticked. The policy tests feed a scripted config response through a real RemoteConfigStore and
 * compare the warnings as well as the result.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { configureLogger } from '../foundation/logger';
import { RemoteConfigStore } from '../foundation/remote-config';
import { scriptedApi } from '../foundation/scripted-service';
import { MemoryPreferences } from '../platform/memory-platform';
import { layOutLoginEntries, requiresExplicitAgreement } from './login-entries';
import { loadLoginEntryPolicy } from './login-entry-policy';

const warnings: string[] = [];
beforeEach(() => {
  warnings.length = 0;
  configureLogger('warn');
  // Cuts everything up to the last '] ' from a line, so that the tests compare the bare message.
  const spy = vi.spyOn(console, 'warn').mockImplementation((line: string) => void warnings.push(line.replace(/^.*\] /, '')));
  // Vitest runs the returned function after each test, which restores the console and silences the
  // logger.
  return () => {
    configureLogger('off');
    spy.mockRestore();
  };
});

async function policyFrom(value: unknown) {
  // With undefined the key is left out altogether, which is the case of a service that sends no
  // policy.
  const configs = value === undefined ? {} : { 'login.entry.policy.v1': { value } };
  const config = new RemoteConfigStore(
    scriptedApi({ 'GET /api/config/client': () => ({ configs }) }).api,
    new MemoryPreferences(),
    'test',
  );
  await config.initializeRemoteConfig();
  return loadLoginEntryPolicy(config).map(({ provider, placement, mode }) => `${provider} ${placement} ${mode}`);
}

const sms = { provider: 'sms', placement: 'primary', mode: 'enabled' };
const builtIn = ['wechat primary nativeOnly', 'apple primary nativeOnly', 'sms primary enabled'];

test('the service decides which ways to sign in are offered, in which order', async () => {
  // Provider and placement are accepted in any case, and the provider with spaces around it: '
  // HUAWEI ' and 'OTHER' pass. The mode must match exactly, so 'NATIVEONLY' is refused. Of the two
  // sms entries the first wins. Each refused entry logs one warning and leaves the others
  // standing.
  const entries = [
    { provider: ' HUAWEI ', placement: 'OTHER', mode: 'nativePreferredWebFallback' },
    sms,
    { provider: 'QQ ', placement: 'primary', mode: 'enabled' },
    { ...sms, placement: 'other' },
    { provider: 'apple', placement: 'primary', mode: 'NATIVEONLY' },
    'wechat',
    { provider: 'wechat', mode: 'nativeOnly' },
  ];
  const accepted = ['huawei other nativePreferredWebFallback', 'sms primary enabled'];
  expect(await policyFrom({ schemaVersion: 1, entries })).toEqual(accepted);
  expect(warnings).toEqual([
    'unsupported_login_entry provider=qq',
    'duplicate_login_entry provider=sms',
    'invalid_login_entry provider=apple placement=primary mode=NATIVEONLY',
    'invalid_login_entry not_object',
    'invalid_login_entry provider=wechat placement=null mode=nativeOnly',
  ]);
  // The same policy sent as JSON text gives the same entries.
  expect(await policyFrom(JSON.stringify({ schemaVersion: 1, entries }))).toEqual(accepted);
});

// Each row gives the value, the reason logged last and the faults logged before it. The text '[]'
// is reported as not_json, and a missing policy has no fault of its own. In the last row sms
// stands under other and wechat is hidden, so nothing primary remains.
test.each([
  ['nothing', undefined, 'missing_policy', []],
  ['a list', '[]', 'invalid_policy', ['not_json']],
  ['another version', { schemaVersion: 2, entries: [sms] }, 'invalid_policy', ['schemaVersion=2']],
  ['no entries', { schemaVersion: 1 }, 'invalid_policy', ['entries']],
  [
    'no way that is shown at once',
    {
      schemaVersion: 1,
      entries: [
        { ...sms, placement: 'other' },
        { provider: 'wechat', placement: 'primary', mode: 'hidden' },
      ],
    },
    'invalid_policy',
    ['unusable_entries count=2'],
  ],
])('with %s from the service, the built-in ways to sign in are offered', async (_, value, reason, faults) => {
  expect(await policyFrom(value)).toEqual(builtIn);
  expect(warnings).toEqual([
    ...faults.map((fault) => `invalid_login_entry_policy ${fault}`),
    `use_local_login_entry_default ${reason}`,
  ]);
});

// The built-in list is wechat, apple, sms. CN without any provider app keeps sms alone, whereas
// GLOBAL drops everything but apple, so a device there without it is offered nothing.
test.each([
  ['a browser', 'CN', {}, ['sms']],
  ['a phone with WeChat', 'CN', { wechat: true }, ['wechat', 'sms']],
  ['an Apple device abroad', 'GLOBAL', { wechat: true, apple: true }, ['apple']],
  ['any other device abroad', 'GLOBAL', {}, []],
] as const)('%s in %s offers what it can do', async (_device, region, available, expected) => {
  // A config without the key makes the loader fall back to the built-in list.
  const policy = loadLoginEntryPolicy({ remoteConfigHasKey: () => false, readRemoteConfigObject: () => null });
  const nothing = { wechat: false, apple: false, huawei: false };
  expect(layOutLoginEntries(policy, region, { ...nothing, ...available })).toEqual({ primary: expected, other: [] });
});

test('terms must be ticked where the store asks for it or is unknown', () => {
  const context = { channel: 'ANDROID_DOMESTIC_MARKET', rawChannel: null, unresolved: false } as const;
  expect(requiresExplicitAgreement({ ...context, store: 'xiaomi' })).toBe(false);
  expect(requiresExplicitAgreement({ ...context, store: 'yingyongbao' })).toBe(true);
  // Being unresolved is enough to require the tick, whatever the store is called.
  expect(requiresExplicitAgreement({ ...context, channel: 'UNKNOWN', store: 'unknown', unresolved: true })).toBe(true);
});
