import type { RegionChoice } from '../auth/region-entry';
import { errorKind, FormatError, InstallationError, StateError } from '../base/errors';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { delay, withTimeout } from '../base/timing';
import { ContentLocalePreference } from '../books/content-locale-preference';
import type { BuildSettings } from '../foundation/build-settings';
import { logError, logWarn, stackTraceOf } from '../foundation/logger';
import type { ServiceRegion } from '../foundation/region';
import { SessionTokenStore } from '../foundation/session-tokens';
import { AppLanguageController } from '../l10n/app-language';
import { fetchTexts, showTexts } from '../l10n/texts';
import type { RecordsLoss } from '../platform/browser-database';
import { HostError } from '../platform/host-channels';
import type { Platform } from '../platform/platform';
import { canReload, reload } from '../ui/reload';
import type { RoomPages } from '../ui/room';
import { openInstallation, type Installation } from './installation';
import { findPage } from './routes';
import { createServices, type Services } from './services';

/** What the user sees while the app starts. Texts are loaded in every stage but the first. */
export type StartStage =
  | { readonly kind: 'opening' }
  | { readonly kind: 'waiting' }
  /** `instead` is the stage to return to for a guardian who only looks at another region's documents. */
  | { readonly kind: 'consent'; readonly region: ServiceRegion; readonly instead?: StartStage }
  | { readonly kind: 'failed'; readonly reason: StartFailure }
  | { readonly kind: 'ready'; readonly services: Services }
  /** This window can't use the device's records any more. */
  | { readonly kind: 'over'; readonly why: RecordsLoss };

/**
 * What keeps the app from starting: the address isn't protected, the device stores nothing or doesn't tell its language,
 * the service can't be reached, or this copy of the app must not run or isn't recognised yet.
 */
type StartFailure = 'address' | 'storage' | 'language' | 'service' | InstallationError['fault'];

/** For this long a ready app waits for the content of its first page, because an old phone draws both as quickly as one. */
const firstPageWaitMs = 300;

/** For this long a start waits for the texts of its region's language, which follow when they come. */
const languageWaitMs = 10_000;

/** A device with this mark doesn't begin with the question to a new family's guardian. */
const agreedMark = 'fennostrada_agreed';

/** After this long a start shows that it is still going on. */
const silentStartMs = 500;

/**
 * Starts the app in a fixed order: the language before the first text, the consent before the first request, and the user
 * who is signed in before the first page.
 */
export class AppInitializer {
  readonly #platform: Platform;
  readonly #settings: BuildSettings;
  readonly #stage = new Store<StartStage>({ kind: 'opening' });
  readonly #running = new SingleFlight<void>();
  readonly appLanguage: AppLanguageController;
  readonly #contentLocale: ContentLocalePreference;
  #installation: Installation | null = null;
  readonly #services = new Store<Services | null>(null);

  constructor(platform: Platform, settings: BuildSettings) {
    this.#platform = platform;
    this.#settings = settings;
    this.appLanguage = new AppLanguageController({
      ...platform,
      regionChoice: settings.regionChoice,
      warn: (message, error) => logWarn('LanguagePreference', message, error, stackTraceOf(error)),
    });
    this.#contentLocale = new ContentLocalePreference(platform.loadPreferences, () => this.appLanguage.resolve('en'));
    this.appLanguage.preference.subscribe(() => {
      this.#contentLocale.followInterface();
      void this.#followLanguage();
    });
  }

  get stage(): Observable<StartStage> {
    return this.#stage;
  }

  /** There from the moment in which the app may talk to the service, whether or not it has started. */
  get services(): Observable<Services | null> {
    return this.#services;
  }

  get #locale() {
    const region = this.#installation?.region;
    return region ? this.appLanguage.resolveIn(region) : this.appLanguage.resolve('en');
  }

  /** Shows the language in effect. If it can't be loaded, the one before stays. */
  async #followLanguage(): Promise<void> {
    await withTimeout(showTexts(this.#locale), languageWaitMs).catch((error: unknown) =>
      logWarn('LanguagePreference', `texts_failed type=${errorKind(error)}`),
    );
  }

  /** Starts, or tries again after a failure. */
  start(): Promise<void> {
    return this.#running.join(async () => {
      const services = this.#services.get();
      if (services) {
        this.#show({ kind: 'waiting' });
        return this.#enter(services);
      }
      this.#show({ kind: 'opening' });
      // Most users read the device's own language, so its texts are loaded before the user's choice is known.
      fetchTexts(this.#locale).catch(() => undefined);
      try {
        await this.appLanguage.migrateAppLanguage();
        await this.#contentLocale.loadTeachingLanguage();
        await showTexts(this.#locale);
      } catch (error) {
        logWarn('LanguagePreference', 'Bootstrap load failed', error, stackTraceOf(error));
        await showTexts(this.#locale);
        // A phone that can't tell the language of the app may still have room for its records.
        const isOfHost = error instanceof HostError || error instanceof FormatError;
        this.#show({ kind: 'failed', reason: isOfHost ? 'language' : 'storage' });
        return;
      }
      // Without https a browser can't encrypt, and without that no session can be stored.
      if (!('subtle' in crypto)) return this.#show({ kind: 'failed', reason: 'address' });
      // Most starts are over before this. Drawing it at once would only slow them down.
      const waits = setTimeout(() => this.#show({ kind: 'waiting' }), silentStartMs);
      await this.#runPreConsentInitSteps();
      clearTimeout(waits);
    });
  }

  /** For when this window can't store anything any more. */
  async stepBack(why: RecordsLoss): Promise<void> {
    await showTexts(this.#locale);
    const isBack = why === 'meanwhile';
    this.#show(isBack ? { kind: 'waiting' } : { kind: 'over', why });
    this.#services.get()?.stepBack();
    // The user has come back to this page, so it takes the records over again.
    if (isBack && !(await reload())) this.#show({ kind: 'over', why });
  }

  /** The guardian agrees: remembers it, and only then begins to talk to the service. */
  async confirmRegionConsent(): Promise<void> {
    const installation = this.#installation;
    if (!installation) return;
    const stage = this.#stage.get();
    if (stage.kind === 'consent' && stage.region !== installation.region) return this.#moveTo(installation, stage.region);
    await installation.consents.recordConsentAccepted(installation.region);
    await this.#running.join(() => this.#runPostConsentInitSteps(installation));
  }

  declineConsent(closeApp: () => void): void {
    const stage = this.#stage.get();
    if (stage.kind === 'consent' && stage.instead) this.#show(stage.instead);
    else closeApp();
  }

  /** Where it is allowed: leads a guardian who is signed out to another region, by way of its documents. */
  get regionChoice(): RegionChoice | null {
    return this.#settings.regionChoice ? this.#regionChoice : null;
  }

  readonly #regionChoice: RegionChoice = {
    isSignedIn: async () => {
      const installation = this.#installation;
      if (!installation) return false;
      const { store, domain } = installation;
      const tokens = new SessionTokenStore(store, this.#platform.marks, () => domain.boundRegionCode());
      return Boolean((await tokens.readAccessToken()) || (await tokens.readRefreshToken()));
    },
    choose: async (region) => {
      const installation = this.#installation;
      if (!installation) return;
      installation.environment.validateProductionConfiguration(region);
      if (installation.consents.hasAcceptedCurrentPolicy(region)) await this.#moveTo(installation, region);
      else this.#show({ kind: 'consent', region, instead: this.#stage.get() });
    },
  };

  /** The app starts over in the other region. A change that fails leaves everything as it was. */
  async #moveTo({ domain, consents }: Installation, region: ServiceRegion): Promise<void> {
    const stage = this.#stage.get();
    const isNew = !consents.hasAcceptedCurrentPolicy(region);
    // The documents of the other region say themselves that something goes on. Any other page must take no taps any more.
    if (!isNew) this.#show({ kind: 'waiting' });
    try {
      if (await this.#regionChoice.isSignedIn()) throw new StateError('Sign out before changing service');
      if (!(await canReload())) throw new StateError('The app could not start anew now');
      if (isNew) await consents.recordConsentAccepted(region);
      const move = () => domain.rebindRegion(region);
      await (this.#services.get()?.auth.whileSignedOut(move) ?? move());
      location.reload();
    } catch (error) {
      try {
        await domain.keepRegion();
        if (isNew) await consents.withdrawConsent(region);
      } catch {
        // The next start finishes what can't be taken back, or says that the device is full.
        return location.reload();
      }
      this.#show(stage);
      throw error;
    }
  }

  async #runPreConsentInitSteps(): Promise<void> {
    try {
      const installation = await openInstallation(this.#platform, this.#settings);
      this.#installation = installation;
      // The region decides where none of the device's languages is offered.
      await this.#followLanguage();
      const { consents, region } = installation;
      const resolution = await consents.resolveConsentForRegion(region).catch((error: unknown) => {
        // It can't be known whether a guardian has agreed, so the app asks.
        logClosedGate(error);
        return 'consentRequired' as const;
      });
      if (resolution === 'consentRequired') {
        // This may be a new family, because a browser can lose its records and keep the first screens.
        this.#platform.firstScreens.clear();
        this.#platform.marks.delete(agreedMark);
        this.#show({ kind: 'consent', region });
      } else await this.#runPostConsentInitSteps(installation);
    } catch (error) {
      logClosedGate(error);
      this.#show({ kind: 'failed', reason: error instanceof InstallationError ? error.fault : 'storage' });
    }
  }

  async #runPostConsentInitSteps(installation: Installation): Promise<void> {
    if (!this.#platform.marks.has(agreedMark)) this.#platform.marks.add(agreedMark);
    const { version, build, source } = this.#platform.device.app;
    // Written at every log level: support can ask a family to read it out.
    console.info(`Version information initialized: ${version}+${build} (source: ${source})`);
    let services: Services;
    try {
      await installation.domain.refreshBindingPolicy();
      services = createServices({
        installation,
        platform: this.#platform,
        appLanguage: this.appLanguage,
        contentLocale: this.#contentLocale,
        regionChoice: this.regionChoice,
      });
    } catch (error) {
      return this.#fail('storage', error);
    }
    this.#services.set(services);
    const { device, lifecycle } = this.#platform;
    services.config.remoteConfigNotifier.subscribe(this.#tryAgain);
    // A start that is under way may still fail for want of the connection that was lost.
    device.online.subscribe(() => void Promise.resolve(this.#running.running).then(this.#tryAgain));
    lifecycle.subscribe(this.#tryAgain);
    await this.#enter(services);
  }

  /** What a start has failed for may be over: the maintenance, for example, or the lack of a connection. */
  readonly #tryAgain = (): void => {
    const { device, lifecycle } = this.#platform;
    const isUseful = device.online.get() && lifecycle.get() === 'resumed';
    if (this.#stage.get().kind === 'failed' && isUseful) void this.start();
  };

  /** Opens the app for the user who is signed in. After a failure it can be tried again. */
  async #enter(services: Services): Promise<void> {
    try {
      let firstPage: Promise<unknown> | undefined;
      const restored = services.restoreSession(() => {
        firstPage = prepareFirstPage(services.rooms.house.get().pages);
      });
      // Operators come first: what failed is shown only after they could have said why.
      await Promise.allSettled([restored, services.config.initializeRemoteConfig()]);
      await restored;
      await Promise.race([firstPage, delay(firstPageWaitMs)]);
      // The content that has just arrived requests more, such as its pictures. Those requests go out first.
      await delay(0);
      this.#show({ kind: 'ready', services });
    } catch (error) {
      services.failureReports?.reportClientFailure('app_bootstrap', error);
      this.#fail('service', error);
    }
  }

  #fail(reason: StartFailure, error: unknown): void {
    logError('Bootstrap', `application initialization failed: ${errorKind(error)}`, undefined, stackTraceOf(error));
    this.#show({ kind: 'failed', reason });
  }

  #show(stage: StartStage): void {
    // A start may still be under way when the records are lost. Its result must not replace the page that says so.
    if (this.#stage.get().kind !== 'over') this.#stage.set(stage);
  }
}

/** Nothing is sent while the app can't tell whether a guardian has agreed. */
function logClosedGate(error: unknown): void {
  const message = `failed to resolve privacy consent; keeping gate closed: ${errorKind(error)}`;
  logError('Privacy', message, undefined, stackTraceOf(error));
}

async function prepareFirstPage(pages: RoomPages): Promise<void> {
  const found = findPage(location.pathname + location.search, undefined, pages);
  await found?.page.prepare?.(found.received).catch(() => undefined);
}
