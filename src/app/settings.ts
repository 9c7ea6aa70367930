import { version } from '../../package.json';
import { defaultBuildSettings, type BuildSettings } from '../foundation/build-settings';
import type { AppPackage } from '../platform/device';

export const appPackage: AppPackage = { version, build: import.meta.env.FENNOSTRADA_BUILD ?? '1' };

export const isDevelopmentBuild = import.meta.env.FENNOSTRADA_ENVIRONMENT === 'development';

/** The settings of this build. A development build talks to the service that it was loaded from. */
export function buildSettings(): BuildSettings {
  const env = import.meta.env;
  return {
    ...defaultBuildSettings,
    environment: env.FENNOSTRADA_ENVIRONMENT ?? defaultBuildSettings.environment,
    apiBaseUrl: env.FENNOSTRADA_API_BASE_URL ?? (isDevelopmentBuild ? location.origin : ''),
    distributionStore: env.FENNOSTRADA_DISTRIBUTION_STORE ?? defaultBuildSettings.distributionStore,
    logLevel: env.FENNOSTRADA_LOG_LEVEL ?? '',
  };
}
