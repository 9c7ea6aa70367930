import { ContentLocalePreference } from '../books/content-locale-preference';
import { errorKind } from '../base/errors';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import type { BuildSettings } from '../foundation/build-settings';
import { logError, logWarn, stackTraceOf } from '../foundation/logger';
import type { ServiceRegion } from '../foundation/region';
import { AppLanguageController } from '../l10n/app-language';
import { defaultLocaleForRegion } from '../l10n/locale';
import { showTexts } from '../l10n/texts';
import type { Platform } from '../platform/platform';
import { openInstallation, type Installation } from './installation';
import { createServices, type Services } from './services';

/** What the user sees while the app starts. Texts are loaded in every stage but the first. */
export type StartStage =
  | { readonly kind: 'opening' }
  | { readonly kind: 'consent'; readonly region: ServiceRegion }
  /** Storage refused, service out of reach: one sentence and a way to try again. */
  | { readonly kind: 'failed'; readonly reason: 'language' | 'start'; readonly error: unknown }
  | { readonly kind: 'ready'; readonly services: Services };

/**
 * Brings the app up in the one order that keeps its promises: language before the first word, consent
 * before the first request, and who is signed in before the first page.
 */
export class AppInitializer {
  readonly #platform: Platform;
  readonly #settings: BuildSettings;
  readonly #stage = new Store<StartStage>({ kind: 'opening' });
  readonly #running = new SingleFlight<void>();
  readonly appLanguage: AppLanguageController;
  readonly #contentLocale: ContentLocalePreference;
  #installation: Installation | null = null;

  constructor(platform: Platform, settings: BuildSettings) {
    this.#platform = platform;
    this.#settings = settings;
    this.appLanguage = new AppLanguageController({
      ...platform,
      warn: (message, error) => logWarn('LanguagePreference', message, error, stackTraceOf(error)),
    });
    this.#contentLocale = new ContentLocalePreference(platform.loadPreferences, () => this.appLanguage.resolve('en'));
    this.appLanguage.preference.subscribe(() => {
      showTexts(this.#locale).catch((error: unknown) => logWarn('LanguagePreference', `texts_failed type=${errorKind(error)}`));
    });
  }

  get stage(): Observable<StartStage> {
    return this.#stage;
  }

  get #locale() {
    return this.appLanguage.resolve(defaultLocaleForRegion(this.#installation?.region ?? 'CN'));
  }

  /** Starts, or tries again after a failure. */
  start(): Promise<void> {
    return this.#running.join(async () => {
      this.#stage.set({ kind: 'opening' });
      try {
        await this.appLanguage.migrateAppLanguage();
        await this.#contentLocale.loadTeachingLanguage();
        await showTexts(this.#locale);
      } catch (error) {
        logWarn('LanguagePreference', 'Bootstrap load failed', error, stackTraceOf(error));
        await showTexts(this.#locale);
        this.#stage.set({ kind: 'failed', reason: 'language', error });
        return;
      }
      await this.#open();
    });
  }

  /** The guardian agrees: remembers it, and only then begins to talk to the service. */
  async acceptConsent(): Promise<void> {
    const installation = this.#installation;
    if (!installation) return;
    await installation.consents.recordConsentAccepted(installation.region);
    await this.#running.join(() => this.#enter(installation));
  }

  async #open(): Promise<void> {
    try {
      const installation = await openInstallation(this.#platform, this.#settings);
      this.#installation = installation;
      const { consents, region } = installation;
      const resolution = await consents.resolveConsentForRegion(region).catch((error: unknown) => {
        // Whether anybody has agreed can't be known: ask, rather than go on as if they had.
        logError('Privacy', `failed to resolve privacy consent; keeping gate closed: ${errorKind(error)}`, undefined, stackTraceOf(error));
        return 'consentRequired' as const;
      });
      if (resolution === 'consentRequired') this.#stage.set({ kind: 'consent', region });
      else await this.#enter(installation);
    } catch (error) {
      this.#fail(error);
    }
  }

  async #enter(installation: Installation): Promise<void> {
    let services: Services | undefined;
    try {
      await installation.domain.refreshBindingPolicy();
      services = createServices({
        installation,
        platform: this.#platform,
        appLanguage: this.appLanguage,
        contentLocale: this.#contentLocale,
      });
      const { auth, config, recentBooks } = services;
      await Promise.all([config.initializeRemoteConfig(), auth.restoreSession()]);
      if (!auth.signedIn) await recentBooks.clearRecentBooks();
      this.#stage.set({ kind: 'ready', services });
    } catch (error) {
      services?.failureReports?.reportClientFailure('app_bootstrap', error);
      this.#fail(error);
    }
  }

  #fail(error: unknown): void {
    logError('Bootstrap', `application initialization failed: ${errorKind(error)}`, undefined, stackTraceOf(error));
    this.#stage.set({ kind: 'failed', reason: 'start', error });
  }
}
