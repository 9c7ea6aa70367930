import { base64Url, randomBytes } from '../../base/bytes';
import { object, text } from '../../base/json';
import { HostError, MissingHostError, scriptedHostChannels, type HostMethod } from '../../platform/host-channels';
import type { Platform } from '../../platform/platform';
import { chosenDevice, type PlayedDevice } from './devices';
import { playedApple, playedWechat, visitPlayedWechat, whoIsIt } from './played-providers';
import { playedWidgets } from './played-widgets';

/** The browser's platform as the chosen device would give it: with channels that answer, and other companies' sign-ins. */
export function playHost(platform: Platform): Platform {
  const device = chosenDevice();
  if (!device) return platform;
  const played = scriptedHostChannels(channelsOf(device));
  return {
    ...platform,
    device: { ...platform.device, operatingSystem: device.operatingSystem },
    host: {
      invoke: (channel, method, argument) =>
        played.invoke(channel, method, argument).catch((error: unknown) => {
          if (!(error instanceof MissingHostError)) throw error;
          return platform.host.invoke(channel, method, argument);
        }),
    },
    providers: {
      wechat: device.providers.includes('wechat') ? playedWechat() : null,
      visitWechat: device.providers.includes('visitWechat') ? visitPlayedWechat(platform.secureStore) : null,
      apple: device.providers.includes('apple') ? playedApple : null,
    },
  };
}

const addressed = object({ url: text });

/** On a phone the store's own app takes over. */
const openStore: HostMethod = (argument) => {
  alert(`The store opens ${addressed(argument).url}`);
  return true;
};

function channelsOf({
  store,
  providers,
  operatingSystem,
}: PlayedDevice): Readonly<Record<string, Readonly<Record<string, HostMethod>>>> {
  const phone = operatingSystem !== 'Web';
  return {
    'com.quenmarsh.fennostrada/distribution': { getPackageChannel: () => store },
    ...(phone && { 'com.quenmarsh.shared/app_language': languageOfApp() }),
    ...(phone && {
      app_store_review: {
        // No store that is played has reviews of its own: the app goes on with the store's page.
        openStoreReview: () => ({ handled: false }),
        openMarket: openStore,
        openLink: openStore,
      },
      app_update: { openMarket: openStore, canOpenMarket: () => true },
    }),
    ...(operatingSystem === 'Android' && { 'com.quenmarsh.fennostrada/learning_widgets': playedWidgets() }),
    ...(providers.includes('huawei') && {
      'com.quenmarsh.huawei_account_ohos/methods': { isAvailable: () => true, signIn: huaweiSignIn },
    }),
  };
}

/** Phones keep a language for each app in their settings. */
function languageOfApp(): Readonly<Record<string, HostMethod>> {
  const key = 'played-language';
  return {
    getAppLanguagePreference: () => ({
      available: true,
      initialized: localStorage.getItem(key) !== null,
      preference: localStorage.getItem(key) ?? 'system',
      systemLanguages: [...navigator.languages],
    }),
    setAppLanguagePreference(argument) {
      localStorage.setItem(key, object({ preference: text })(argument).preference);
      return true;
    },
  };
}

const question = object({ state: text, nonce: text });

async function huaweiSignIn(argument: unknown): Promise<unknown> {
  const { state, nonce } = question(argument);
  const code = await whoIsIt('HUAWEI');
  if (code === null) throw new HostError('1001', 'The user cancelled');
  return { authorizationCode: code, idToken: base64Url(randomBytes(16)), openId: 'open', unionId: 'union', state, nonce };
}
