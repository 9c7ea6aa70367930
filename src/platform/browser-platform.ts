import { Store } from '../base/store';
import { browserAudio } from './browser-audio';
import { BrowserDatabase, type RecordsLoss } from './browser-database';
import { browserFiles, browserPreferences, browserSecureStore, browserUserFiles } from './browser-storage';
import type { AppVersionInfo, Device } from './device';
import { browserFirstScreens } from './first-screens';
import { scriptedHostChannels } from './host-channels';
import type { Lifecycle, LifecycleState } from './lifecycle';
import { mayOpen, type Links } from './links';
import { browserMarks } from './marks';
import type { Platform } from './platform';
import { browserShareFile } from './sharing';
import { browserShortSounds } from './short-sounds';
import { browserSpeech } from './speech';

/**
 * This app in a browser: an official package, whose directory and stores live in one database. `lost` runs
 * when this window can't use them any more.
 */
export function browserPlatform(
  app: AppVersionInfo,
  records: Promise<IDBDatabase> | undefined,
  lost: (why: RecordsLoss) => void,
): Platform {
  const database = new BrowserDatabase(lost, records);
  return {
    loadPreferences: browserPreferences(database),
    secureStore: browserSecureStore(database),
    marks: browserMarks,
    files: browserFiles(database),
    userFiles: browserUserFiles(database),
    firstScreens: browserFirstScreens(database),
    host: scriptedHostChannels({
      'com.quenmarsh.fennostrada/distribution': { getPackageChannel: () => 'official' },
      'com.quenmarsh.shared/installation_security': { getSecurityDirectory: () => 'security' },
    }),
    lifecycle: browserLifecycle(),
    device: browserDevice(app),
    links: browserLinks(),
    providers: { wechat: null, visitWechat: null, apple: null },
    audio: browserAudio(),
    shortSounds: browserShortSounds(),
    speech: browserSpeech(),
    shareFile: browserShareFile,
  };
}

/** A page that can be seen is in use, with or without the keyboard: a story goes on while the user types in another window. */
function browserLifecycle(): Lifecycle {
  const now = (): LifecycleState => (document.visibilityState === 'hidden' ? 'paused' : 'resumed');
  const state = new Store(now());
  document.addEventListener('visibilitychange', () => state.set(now()));
  addEventListener('pagehide', () => state.set('detached'));
  addEventListener('pageshow', () => state.set(now()));
  return state;
}

function browserDevice(app: AppVersionInfo): Device {
  const locales = new Store<readonly string[]>(navigator.languages);
  addEventListener('languagechange', () => locales.set(navigator.languages));
  const online = new Store(navigator.onLine);
  for (const change of ['online', 'offline']) addEventListener(change, () => online.set(navigator.onLine));
  const presses = new Store(0);
  // Before the element that is pressed hears of it.
  addEventListener('click', () => presses.update((count) => count + 1), { capture: true });
  return {
    locales,
    timeZone,
    operatingSystem: 'Web',
    online,
    // Browsers that are some years old can't tell.
    isTouched: () => (navigator.userActivation as UserActivation | undefined)?.isActive ?? true,
    presses,
    describe: async () => ({ physical: true, model: null, release: null }),
    app,
  };
}

/** The first request of every start waits for this, and the first use of `Intl` costs a slow phone a tenth of a second. */
function timeZone(): string {
  const { Temporal } = globalThis as { readonly Temporal?: { readonly Now: { timeZoneId(): string } } };
  return Temporal?.Now.timeZoneId() ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
}

function browserLinks(): Links {
  return {
    async openExternally(address) {
      if (!mayOpen(address)) return false;
      // With `noopener` a browser answers null whether or not the window opened.
      open(address, '_blank', 'noopener,noreferrer');
      return true;
    },
    // A link to this app is the address of the page itself, which the router reads.
    initial: async () => null,
    subscribe: () => () => undefined,
    closeApp: () => close(),
  };
}
