import { version } from '../../package.json';
import { defaultBuildSettings, type BuildSettings } from '../foundation/build-settings';
import type { AppVersionInfo } from '../platform/device';

export const appPackage: AppVersionInfo = {
  version,
  build: import.meta.env.FENNOSTRADA_BUILD ?? '1',
  displayName: import.meta.env.FENNOSTRADA_DISPLAY_VERSION,
  source: versionInfoSource(import.meta.env.FENNOSTRADA_SOURCE ?? ''),
};

/** Builds of several parts name them all, as in "a1b2c3+unknown". */
function versionInfoSource(written: string): string {
  const parts = written.split('+').map((part) => part.trim());
  return parts.filter((part) => part !== '' && part !== 'unknown').join('+') || 'unknown';
}

/** The settings of this build. A development build talks to the service that it was loaded from. */
export function buildSettings(): BuildSettings {
  const env = import.meta.env;
  const defaults = defaultBuildSettings;
  return {
    environment: env.FENNOSTRADA_ENVIRONMENT ?? defaults.environment,
    apiBaseUrl:
      env.FENNOSTRADA_API_BASE_URL ?? (env.FENNOSTRADA_ENVIRONMENT === 'development' ? location.origin : defaults.apiBaseUrl),
    // A browser that plays a phone reaches the service where it found the page.
    devHost: env.FENNOSTRADA_DEV_HOST ?? (env.FENNOSTRADA_ENVIRONMENT === 'development' ? location.hostname : defaults.devHost),
    appleAuthMode: env.FENNOSTRADA_APPLE_AUTH_MODE ?? defaults.appleAuthMode,
    wechatAppId: env.FENNOSTRADA_WECHAT_APP_ID ?? defaults.wechatAppId,
    wechatUniversalLink: env.FENNOSTRADA_WECHAT_UNIVERSAL_LINK,
    distributionChannel: env.FENNOSTRADA_DISTRIBUTION_CHANNEL ?? defaults.distributionChannel,
    distributionStore: env.FENNOSTRADA_DISTRIBUTION_STORE ?? defaults.distributionStore,
    legacyChannel: env.FENNOSTRADA_LEGACY_CHANNEL ?? defaults.legacyChannel,
    logLevel: env.FENNOSTRADA_LOG_LEVEL ?? defaults.logLevel,
    regionChoice: env.FENNOSTRADA_REGION_CHOICE === 'on',
  };
}
