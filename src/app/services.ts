import { AuthState } from '../auth/auth-state';
import { LastLoginMethodStore } from '../auth/last-login-method';
import type { RegionChoice } from '../auth/region-entry';
import { pendingWebOAuthStorageKey, type WebOAuthOutcome } from '../auth/sign-in-services';
import { WechatSdkClient } from '../auth/wechat-sdk-client';
import { errorKind } from '../base/errors';
import { SingleFlight } from '../base/single-flight';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { rewriteLoopbackMediaUrl } from '../books/media-reference';
import { SessionApi } from '../foundation/api-calls';
import { recordAppOpen } from '../foundation/app-open';
import type { ClientLogTransport } from '../foundation/client-log-transport';
import type { Core } from '../foundation/core';
import { readAppFeatureFlags, type AppFeatureFlags } from '../foundation/feature-flags';
import { logError, stackTraceOf } from '../foundation/logger';
import type { ServiceRegion } from '../foundation/region';
import type { RemoteConfigStore } from '../foundation/remote-config';
import type { RuntimeMessages } from '../foundation/runtime-messages';
import { recordsWithoutUser, UserRecords } from '../foundation/user-records';
import type { AppLanguageController } from '../l10n/app-language';
import type { Platform } from '../platform/platform';
import type { Preferences } from '../platform/preferences';
import { connectService } from './connect-service';
import { forgetFirstScreens } from './first-screen/when-kept';
import type { Installation } from './installation';
import { openRooms } from './rooms';
import { SessionRooms } from './session-rooms';

/** What stays when users come and go, built once when the guardian has agreed. Everything else lies in the rooms. */
export interface Services {
  readonly platform: Platform;
  readonly preferences: Preferences;
  readonly messages: RuntimeMessages;
  readonly region: ServiceRegion;
  readonly regionChoice: RegionChoice | null;
  readonly config: RemoteConfigStore;
  readonly flags: () => AppFeatureFlags;
  readonly failureReports: ClientLogTransport | null;
  readonly auth: AuthState;
  readonly rooms: SessionRooms;
  readonly recordAppOpen: () => Promise<void>;
  /** Finds out who is signed in. `found` is called as soon as the rooms of that user are open. */
  readonly restoreSession: (found: () => void) => Promise<void>;
  /** For when another window has taken over, perhaps with another user: nothing is sent from here any more. */
  readonly stepBack: () => void;
}

interface ServicesParts {
  readonly installation: Installation;
  readonly platform: Platform;
  readonly appLanguage: AppLanguageController;
  readonly contentLocale: ContentLocalePreference;
  readonly regionChoice: RegionChoice | null;
}

export function createServices({ installation, platform, appLanguage, contentLocale, regionChoice }: ServicesParts): Services {
  const { preferences, store, distribution, environment, region } = installation;
  const { providers } = platform;
  const language = () => appLanguage.resolveIn(region);
  const connection = connectService({
    installation,
    platform,
    language,
    onSessionLost: () => auth.endOrphanedSessionOnce(),
  });
  const { apiBaseUrl, messages, tokens, apiSession, clientInfo, answered, api, config, failureReports } = connection;
  const flags = () => readAppFeatureFlags(config);

  const records = new UserRecords(preferences, platform, store, region);
  const lastLoginMethod = new LastLoginMethodStore(preferences, region);
  const appOpened = () => recordAppOpen(new SessionApi(api, tokens.session), clientInfo);
  const auth: AuthState = new AuthState({
    api,
    apiSession,
    tokens,
    lastLoginMethod,
    records,
    forgetWebSignIn: () => platform.secureStore.delete(pendingWebOAuthStorageKey),
    sayGoodbye: () => rooms.sayGoodbye(),
    recordAppOpen: appOpened,
  });
  const household = {
    auth,
    answered,
    clientHeaders: () => clientInfo.buildClientInfoHeaders(),
    appLanguage,
    contentLocale,
    signIn: {
      region,
      distribution,
      config,
      lastLoginMethod,
      auth,
      host: {
        operatingSystem: platform.device.operatingSystem,
        channels: platform.host,
        ...providers,
        apple: environment.isAppleSignInLive ? providers.apple : null,
        wechat: providers.wechat && new WechatSdkClient(providers.wechat, environment.wechat),
      },
      webSignIn: new SingleFlight<WebOAuthOutcome>(),
      regionChoice,
      reportFailure: (error: unknown) => failureReports?.reportClientFailure('auth', error),
    },
  };
  const coreFor = (userId: string | null, session: AbortSignal): Core => ({
    userId,
    session,
    api: new SessionApi(api, session),
    serviceTime: api.serviceTime,
    records: userId === null ? recordsWithoutUser() : records.of(userId),
    noteUnsent: (key, work) => records.noteUnsent(userId, key, work),
    preferences,
    platform,
    region,
    apiBaseUrl,
    production: environment.isProduction,
    flags,
    config,
    reachable: (address) => rewriteLoopbackMediaUrl(address, environment, region),
    report(error, context) {
      // A request that a sign-out cuts off is no fault.
      if (!session.aborted) logError('App', `${context} type=${errorKind(error)}`, undefined, stackTraceOf(error));
    },
  });
  const rooms = new SessionRooms((userId, session) => openRooms(coreFor(userId, session), household), tokens.session);
  auth.session.subscribe(() => {
    const { userId, signingIn } = auth.session.get();
    if (!signingIn) rooms.openFor(userId, tokens.session);
  });
  const languages = () => [language(), contentLocale.state.get().locale].join();
  forgetFirstScreens(platform, rooms.house, languages, [appLanguage.preference, contentLocale.state]);

  return {
    platform,
    preferences,
    messages,
    region,
    regionChoice,
    config,
    flags,
    failureReports,
    auth,
    rooms,
    recordAppOpen: appOpened,
    restoreSession: (found) =>
      auth.restoreSession((userId) => {
        rooms.openFor(userId, tokens.session);
        found();
      }),
    stepBack: () => tokens.stepBack(),
  };
}
