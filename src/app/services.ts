import { errorKind } from '../base/errors';
import { UserProfileApi } from '../account/user-profile';
import { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import { AuthState } from '../auth/auth-state';
import { LastLoginMethodStore } from '../auth/last-login-method';
import type { SignInServices } from '../auth/sign-in-services';
import { BookContentService } from '../books/book-content-service';
import { BookshelfService } from '../books/bookshelf-service';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { rewriteLoopbackMediaUrl } from '../books/media-reference';
import { MediaSigner } from '../books/media-signer';
import { RecentBooks } from '../books/recent-books';
import { AuthenticatedApiClient } from '../foundation/api-client';
import { ApiSession } from '../foundation/api-session';
import { recordAppOpen } from '../foundation/app-open';
import { ClientInfoProvider } from '../foundation/client-info';
import { createClientLogTransport, type ClientLogTransport } from '../foundation/client-log-transport';
import { readAppFeatureFlags, type AppFeatureFlags } from '../foundation/feature-flags';
import { logError, logWarn, stackTraceOf } from '../foundation/logger';
import { serviceEndpointsFor } from '../foundation/region';
import { RemoteConfigStore } from '../foundation/remote-config';
import { acceptLanguage, clientInformation, statisticsTimeZone } from '../foundation/request-headers';
import { RuntimeMessages } from '../foundation/runtime-messages';
import { SessionTokenStore } from '../foundation/session-tokens';
import type { AppLanguageController } from '../l10n/app-language';
import { defaultLocaleForRegion } from '../l10n/locale';
import type { Platform } from '../platform/platform';
import { FollowAlongService } from '../reader/follow-along-service';
import { ReaderDocuments } from '../reader/reader-documents';
import type { BookLearningServices } from '../learning/book-learning-screen';
import { WordbookStore } from '../words/wordbook-store';
import type { Installation } from './installation';

/** Everything the screens are given, built once when the guardian has agreed. */
export interface Services {
  readonly installation: Installation;
  readonly platform: Platform;
  readonly appLanguage: AppLanguageController;
  readonly messages: RuntimeMessages;
  readonly api: AuthenticatedApiClient;
  readonly clientInfo: ClientInfoProvider;
  readonly config: RemoteConfigStore;
  readonly failureReports: ClientLogTransport | null;
  readonly lastLoginMethod: LastLoginMethodStore;
  readonly auth: AuthState;
  readonly signIn: SignInServices;
  readonly content: BookContentService;
  readonly media: MediaSigner;
  readonly recentBooks: RecentBooks;
  readonly bookshelf: BookshelfService;
  readonly userProfile: UserProfileApi;
  readonly audioActivity: AudioActivitySyncQueue;
  readonly learning: BookLearningServices;
  /** Makes an address of a development service reachable from this device. */
  readonly reachable: (address: string) => string;
  readonly flags: () => AppFeatureFlags;
}

export interface ServicesParts {
  readonly installation: Installation;
  readonly platform: Platform;
  readonly appLanguage: AppLanguageController;
  readonly contentLocale: ContentLocalePreference;
}

export function createServices({ installation, platform, appLanguage, contentLocale }: ServicesParts): Services {
  const { preferences, store, domain, consents, distribution, environment, region } = installation;
  const { device, lifecycle, loadPreferences } = platform;
  const apiBaseUrl = environment.resolveApiBaseUrl(region);
  const request = fetch.bind(globalThis);
  const messages = new RuntimeMessages();
  const hasAcceptedCurrentPolicy = () => consents.hasAcceptedCurrentPolicy(region);

  const shared = { baseUrl: apiBaseUrl, fetch: request, showMessage: messages.showRuntimeMessage };
  const tokens = new SessionTokenStore(store, () => domain.boundRegionCode());
  const apiSession = new ApiSession({ ...shared, tokens, onSessionLost: () => auth.endOrphanedSessionOnce() });
  const clientInfo = new ClientInfoProvider({ preferences, device, distribution, hasAcceptedCurrentPolicy });
  const api = new AuthenticatedApiClient({
    ...shared,
    session: apiSession,
    headerSteps: [
      clientInformation(() => clientInfo.buildClientInfoHeaders()),
      acceptLanguage(() => appLanguage.resolve(defaultLocaleForRegion(region))),
      ...(region === 'GLOBAL' ? [statisticsTimeZone(() => device.timeZone(), hasAcceptedCurrentPolicy)] : []),
    ],
  });
  const config = new RemoteConfigStore(api, preferences, `fennostrada_remote_config_production_${region}_${apiBaseUrl}`);
  const failureReports = createClientLogTransport({ region, environment, device, lifecycle, config, clientInfo, fetch: request });
  const flags = () => readAppFeatureFlags(config);

  const reachable = (address: string) => rewriteLoopbackMediaUrl(address, environment, region);
  const fetchPicture = (address: string) => void (new Image().src = address);
  const content = new BookContentService(api, contentLocale);
  const media = new MediaSigner({
    api,
    production: environment.isProduction,
    mediaOrigin: serviceEndpointsFor(region).mediaOrigin,
    reachable,
    now: api.serviceTime,
  });
  const recentBooks = new RecentBooks(loadPreferences);
  const bookshelf = new BookshelfService({ api, content, recentBooks, reachable, fetchPicture });
  const userProfile = new UserProfileApi(api);
  const audioActivity = new AudioActivitySyncQueue({
    api,
    loadPreferences,
    lifecycle,
    apiBaseUrl,
    canWriteLearningRecords: () => flags().enabled && !flags().readOnly,
    log: { warn: (message) => logWarn('AudioTap', message), error: (message) => logError('AudioTap', message) },
  });

  const wordbook = new WordbookStore(api);
  const documents = new ReaderDocuments(content, media);

  const lastLoginMethod = new LastLoginMethodStore(preferences, region);
  const auth: AuthState = new AuthState({
    api,
    apiSession,
    tokens,
    lastLoginMethod,
    clearUserData: async () => {
      content.resetBookContentCaches();
      bookshelf.forget();
      userProfile.profile.clear();
      documents.clear();
      media.clearMediaSigner();
      wordbook.resetWordbookStore();
      await everyOne(audioActivity.unbind(true), recentBooks.clearRecentBooks());
    },
    // A browser has no home screen of ours.
    revokeWidgetGrant: async () => true,
    recordAppOpen: () => recordAppOpen(api, clientInfo),
  });

  const report = (error: unknown, context: string) =>
    logError('Reader', `${context} type=${errorKind(error)}`, undefined, stackTraceOf(error));
  const signIn: SignInServices = {
    region,
    distribution,
    config,
    lastLoginMethod,
    api,
    auth,
    // A browser brings no account of its own along: only text messages are offered.
    host: { operatingSystem: device.operatingSystem, channels: platform.host, wechat: null, apple: null },
    reportFailure: (error) => failureReports?.reportClientFailure('auth', error),
  };

  const learning = {
    audioDevice: platform.audio,
    recentBooks,
    doors: flags,
    titleOf: (bookKey: string) => bookshelf.shelf.get().books?.find((book) => book.bookKey === bookKey)?.title ?? null,
    reader: {
      documents,
      contentLocale,
      signer: media,
      fetchPicture,
      followAlong: new FollowAlongService(api),
      audioActivity,
      lifecycle,
      report,
    },
    study: { content, signer: media, wordbook, report },
  };

  return {
    installation,
    platform,
    appLanguage,
    messages,
    api,
    clientInfo,
    config,
    failureReports,
    lastLoginMethod,
    auth,
    signIn,
    content,
    media,
    recentBooks,
    bookshelf,
    userProfile,
    audioActivity,
    learning,
    reachable,
    flags,
  };
}

/** Waits for all of them, also when one fails: what belongs to the last user must not wait for another chance. */
async function everyOne(...clears: readonly Promise<void>[]): Promise<void> {
  for (const result of await Promise.allSettled(clears)) if (result.status === 'rejected') throw result.reason;
}
