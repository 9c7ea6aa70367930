import { memoryPlatform, type MemoryPlatformOptions } from '../platform/memory-platform';
import type { SecureStore } from '../platform/secure-store';
import { SessionApi } from './api-calls';
import type { Core } from './core';
import { readAppFeatureFlags, type AppFeatureFlags } from './feature-flags';
import { RemoteConfigStore } from './remote-config';
import { scriptedApi } from './scripted-service';
import type { InstallationCredentials } from './session-tokens';
import { UserRecords } from './user-records';

/**
 * What a room is opened with, for tests: a device in memory, a scripted service, and a user who can leave. What is
 * left in `platform.preferences.values` serves for a later start on the same device.
 */
export function testCore(answers: Parameters<typeof scriptedApi>[0], options: MemoryPlatformOptions = {}) {
  const platform = memoryPlatform(options);
  const { preferences } = platform;
  const session = new AbortController();
  const service = scriptedApi(answers);
  const config = new RemoteConfigStore(service.api, preferences, 'config');
  const usual = readAppFeatureFlags({ remoteConfigBool: (_, usually = false) => usually, remoteConfigString: () => '' });
  /** Switches that differ from the usual ones. */
  const switches: { -readonly [Name in keyof AppFeatureFlags]?: AppFeatureFlags[Name] } = {};
  const reported: unknown[] = [];
  const records = new UserRecords(preferences, platform, plainCredentials(platform.secureStore));
  const core: Core = {
    userId: '7',
    session: session.signal,
    api: new SessionApi(service.api, session.signal),
    serviceTime: Date.now,
    records,
    noteUnsent: (key, work) => records.noteUnsent('7', key, work),
    preferences,
    platform,
    region: 'CN',
    apiBaseUrl: 'https://service.test',
    production: false,
    flags: () => ({ ...usual, ...switches }),
    config,
    reachable: (address) => address,
    report: (error) => reported.push(error),
  };
  return { core, platform, requests: service.requests, switches, reported, leave: () => session.abort() };
}

/** Credentials as the device has them, for tests that don't care how they are sealed. */
export function plainCredentials(store: SecureStore): InstallationCredentials {
  return {
    readInstallationCredential: (key) => store.read(key),
    writeInstallationCredential: (key, value) => store.write(key, value),
    deleteInstallationCredential: (key) => store.delete(key),
  };
}
