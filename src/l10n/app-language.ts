import { ArgumentError, StateError } from '../base/errors';
import { flag, list, object, optional, orElse, text, type Read } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import type { Device } from '../platform/device';
import { HostError, MissingHostError, type HostChannels } from '../platform/host-channels';
import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';
import type { LoadPreferences, Preferences } from '../platform/preferences';
import {
  canonicalAppLanguage,
  defaultLocaleForRegion,
  resolveAppLocale,
  supportedAppLocales,
  type AppLanguage,
  type AppLocale,
} from './locale';

const preferenceKey = 'fennostrada_app_language';
const channel = 'com.quenmarsh.shared/app_language';

/** Any of these shows that the app was in use before its language could be chosen: it was Chinese then. */
const keysOfOlderInstallations = [
  'fennostrada_privacy_agreed',
  'fennostrada_privacy_consent_policy_version',
  'fennostrada_wordbook_v1',
];

const readHostLanguage = object({
  available: orElse(flag, false),
  initialized: orElse(flag, false),
  preference: orElse(text, 'system'),
  systemLanguages: optional(list(text)),
});

type PlatformAppLanguageStatus = Read<typeof readHostLanguage>;

export interface AppLanguageParts {
  readonly loadPreferences: LoadPreferences;
  readonly host: HostChannels;
  readonly device: Pick<Device, 'locales'>;
  readonly lifecycle: Lifecycle;
  /** Whether a guardian may choose the service region. */
  readonly regionChoice?: boolean;
  /** Logs a failure that no caller hears of. */
  readonly warn: (message: string, error: unknown) => void;
}

/**
 * The language that the user chose for the interface. It is kept on the device and in the settings that
 * some phones hold for each app; when both hold one, the phone's counts.
 */
export class AppLanguageController {
  readonly #parts: AppLanguageParts;
  readonly #changes = new SerialQueue();
  readonly #firstLoad = new SingleFlight<void>();
  readonly #preference = new Store<AppLanguage>('system');
  #loaded = false;
  #hostAvailable = false;
  #hostLocales: readonly string[] | undefined;

  constructor(parts: AppLanguageParts) {
    this.#parts = parts;
  }

  /** Also notifies when only the device's languages may have changed: resolve again each time. */
  get preference(): Observable<AppLanguage> {
    return this.#preference;
  }

  /** The language in effect, or with this preference. `fallback` counts when neither the user nor the device names one. */
  resolve(fallback: string, preference = this.#preference.get()): AppLocale {
    return resolveAppLocale(preference, this.#hostLocales ?? this.#parts.device.locales.get(), fallback);
  }

  /**
   * The same for a family of this service region, whose language is the fallback. Where the region can be chosen, it tells
   * nothing of a new family, who must be able to read how to leave it.
   */
  resolveIn(region: string, preference?: AppLanguage): AppLocale {
    return this.resolve(this.#parts.regionChoice ? 'en' : defaultLocaleForRegion(region), preference);
  }

  /** Gives installations without a preference their first one, then loads it. */
  async migrateAppLanguage(): Promise<void> {
    const preferences = await this.#parts.loadPreferences();
    if (preferences.get(preferenceKey) === undefined) {
      const older = keysOfOlderInstallations.some((key) => preferences.get(key) !== undefined);
      if (!(await preferences.set(preferenceKey, older ? 'zh' : 'system'))) {
        // Otherwise the next try would find in memory what the device has not stored.
        await preferences.remove(preferenceKey);
        throw new StateError('Could not initialize app language');
      }
    }
    await this.loadAppLanguageOnce();
  }

  async loadAppLanguageOnce(): Promise<void> {
    if (!this.#loaded) await this.#firstLoad.join(() => this.#initAppLanguage());
  }

  async #initAppLanguage(): Promise<void> {
    const preferences = await this.#parts.loadPreferences();
    const stored = preferences.get(preferenceKey);
    let preference = canonicalAppLanguage(typeof stored === 'string' ? stored : 'system');
    const host = await this.#readPlatformAppLanguage();
    if (host.available && host.initialized) preference = await this.#adopt(host, preference, preferences);
    else if (host.available) await this.#setPlatformAppLanguage(preference);
    this.#loaded = true;
    const refresh = () => void this.refreshAppLanguage();
    whenLifecycle(this.#parts.lifecycle, ['resumed'], refresh);
    this.#parts.device.locales.subscribe(refresh);
    this.#show(preference);
  }

  /** Takes over what changed on the device while the app was away. */
  refreshAppLanguage(): Promise<void> {
    return this.#changes.run(async () => {
      if (!this.#loaded) return;
      try {
        const preferences = await this.#parts.loadPreferences();
        const host = await this.#readPlatformAppLanguage();
        const current = this.#preference.get();
        this.#show(host.available ? await this.#adopt(host, current, preferences) : current);
      } catch (error) {
        this.#parts.warn('Refreshing system app language failed', error);
      }
    });
  }

  setAppLanguage(next: string): Promise<void> {
    return this.#changes.run(async () => {
      const language = ['system' as const, ...supportedAppLocales].find((offered) => offered === next);
      if (!language) throw new ArgumentError('next', 'Unsupported app language', next);
      await this.loadAppLanguageOnce();
      const previous = this.#preference.get();
      if (language === previous) return;
      try {
        if (this.#hostAvailable) await this.#setPlatformAppLanguage(language);
        await this.#persistAppLanguage(language, await this.#parts.loadPreferences());
      } catch (error) {
        if (this.#hostAvailable) {
          await this.#setPlatformAppLanguage(previous).catch((failure: unknown) =>
            this.#parts.warn('Platform rollback failed', failure),
          );
        }
        throw error;
      }
      this.#show(language);
    });
  }

  #show(preference: AppLanguage): void {
    if (preference === this.#preference.get()) this.#preference.notify();
    else this.#preference.set(preference);
  }

  async #readPlatformAppLanguage(): Promise<PlatformAppLanguageStatus> {
    const answer = await this.#parts.host
      .invoke(channel, 'getAppLanguagePreference', { storeName: preferenceKey })
      .catch((error: unknown) => {
        // Most hosts, browsers among them, keep no language for each app. Some of them never answer.
        if (error instanceof MissingHostError || (error instanceof HostError && error.code === 'timeout')) return undefined;
        throw error;
      });
    const host = readHostLanguage(answer ?? {});
    this.#hostAvailable = host.available;
    // A host may leave them out: the device's own count then.
    if (host.available && host.systemLanguages) this.#hostLocales = host.systemLanguages;
    return host;
  }

  async #setPlatformAppLanguage(preference: AppLanguage): Promise<void> {
    const stored = await this.#parts.host.invoke(channel, 'setAppLanguagePreference', {
      preference,
      storeName: preferenceKey,
    });
    if (stored !== true) throw new HostError('refused', 'Could not save platform app language');
  }

  async #adopt(host: PlatformAppLanguageStatus, current: AppLanguage, preferences: Preferences): Promise<AppLanguage> {
    const preference = canonicalAppLanguage(host.preference);
    if (preference !== current) await this.#persistAppLanguage(preference, preferences);
    return preference;
  }

  async #persistAppLanguage(preference: AppLanguage, preferences: Preferences): Promise<void> {
    const before = preferences.get(preferenceKey);
    try {
      if (!(await preferences.set(preferenceKey, preference))) throw new StateError('Could not persist app language');
    } catch (error) {
      const restored = before === undefined ? preferences.remove(preferenceKey) : preferences.set(preferenceKey, before);
      await restored
        .then((done) => {
          if (!done) throw new StateError('Could not restore app language');
        })
        .catch((failure: unknown) => this.#parts.warn('Preference rollback failed', failure));
      throw error;
    }
  }
}
