import { object, textIfAny, type JsonObject, type Read } from '../base/json';
import type { Core } from '../foundation/core';
import type { AppVersionInfo } from '../platform/device';

/** What the operators say of the newest version for one kind of device. */
const releaseInfo = object({
  latestVersion: textIfAny,
  latestBuildNumber: textIfAny,
  latestPlatformBuildNumber: textIfAny,
  latestDisplayVersion: textIfAny,
  minVersion: textIfAny,
  minBuildNumber: textIfAny,
  minPlatformBuildNumber: textIfAny,
  marketUrl: textIfAny,
  storeWebUrl: textIfAny,
  appStoreUrl: textIfAny,
  title: textIfAny,
  buttonText: textIfAny,
  downloadButtonText: textIfAny,
  changelog: textIfAny,
});
export type ReleaseInfo = Read<typeof releaseInfo>;

export interface UpdateDecision {
  readonly release: ReleaseInfo;
  /** This version may no longer be used. */
  readonly forced: boolean;
  /** For example "2.1.0+45"; null when the operators name no version. */
  readonly target: string | null;
}

const platforms: Readonly<Record<string, string>> = { ohos: 'harmony' };

export function readReleaseInfo(
  config: { readRemoteConfigObject(key: string): JsonObject | null },
  operatingSystem: string,
): ReleaseInfo | null {
  const platform = operatingSystem.toLowerCase();
  const written = config.readRemoteConfigObject(`client.update.${platforms[platform] ?? platform}`);
  return written && Object.keys(written).length > 0 ? releaseInfo(written) : null;
}

interface AppVersion {
  readonly version: string;
  readonly build: number | null;
}

/** "1.2.0+7" or "1.2.0" with its build beside it. */
function parseAppVersion(written: string, beside: string | null): AppVersion | null {
  const [version = '', build = beside] = split(written);
  return version === '' ? null : { version, build: /^\d+$/.test(build ?? '') ? Number(build) : null };
}

const split = (written: string): readonly string[] => {
  const [version = '', ...build] = written.split('+');
  return [version.trim(), ...(build.length > 0 ? [build.join('+').trim()] : [])];
};

/** Above 0 when `one` is newer: 1.10 is newer than 1.9, and 1.2 is 1.2.0. Only the numbers count. */
function compareVersionNumbers(one: string, other: string): number {
  const [ones, others] = [one, other].map((version) => Array.from(version.matchAll(/\d+/g), ([digits]) => Number(digits)));
  for (let place = 0; place < Math.max(ones?.length ?? 0, others?.length ?? 0); place += 1) {
    const difference = (ones?.[place] ?? 0) - (others?.[place] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

function isOlderThan(current: AppVersion, version: string | null, build: string | null): boolean {
  if (version === null) return false;
  const target = parseAppVersion(build === null ? version : (split(version)[0] ?? ''), build);
  if (!target) return false;
  const difference = compareVersionNumbers(current.version, target.version);
  return difference === 0 ? current.build !== null && target.build !== null && current.build < target.build : difference < 0;
}

/** A build number that the version holds already stays, unless `anew` replaces it. */
export function formatVersionWithBuild(version: string | null, build: string | null, anew = false): string | null {
  if (version === null || (version.includes('+') && !anew)) return version;
  const [name] = split(version);
  return name ? `${name}${build === null ? '' : `+${build}`}` : null;
}

/** Whether this app is too old, or only older than the newest. Null when there is nothing to do. */
export function decideUpdate(release: ReleaseInfo, app: AppVersionInfo): UpdateDecision | null {
  const current = parseAppVersion(app.version, app.build);
  if (!current) return null;
  const { latestVersion, latestPlatformBuildNumber, minVersion, minPlatformBuildNumber } = release;
  const latestBuild = latestPlatformBuildNumber ?? release.latestBuildNumber;
  const leastBuild = minPlatformBuildNumber ?? release.minBuildNumber;
  const latest = formatVersionWithBuild(latestVersion, latestBuild, latestPlatformBuildNumber !== null);
  if (isOlderThan(current, minVersion, leastBuild)) {
    const least = formatVersionWithBuild(minVersion, leastBuild, minPlatformBuildNumber !== null);
    return { release, forced: true, target: least ?? latest };
  }
  return isOlderThan(current, latestVersion, latestBuild) ? { release, forced: false, target: latest } : null;
}

/** What the operators say of this app now. */
export function readUpdateDecision({ config, platform }: Pick<Core, 'config' | 'platform'>): UpdateDecision | null {
  const { operatingSystem, app } = platform.device;
  const release = readReleaseInfo(config, operatingSystem);
  return release && decideUpdate(release, app);
}
