import { base64Url, randomBytes } from '../../base/bytes';
import { object, text } from '../../base/json';
import { HostError, type HostMethod } from '../../platform/host-channels';
import { hostedPlatform, type HostDoor } from '../../platform/host-door';
import type { Platform } from '../../platform/platform';
import { chosenDevice, type PlayedDevice } from './devices';
import { playedWechat, signInWithPlayedApple, visitPlayedWechat, whoIsIt } from './played-providers';
import { playedWidgets } from './played-widgets';

/** The browser's platform as the chosen device would give it: through the same door as that of a real one. */
export function playHost(browser: Platform): Platform {
  const device = chosenDevice();
  if (!device) return browser;
  const platform = hostedPlatform(browser, playedDoor(device));
  if (!device.providers.includes('visitWechat')) return platform;
  return { ...platform, providers: { ...platform.providers, visitWechat: visitPlayedWechat(browser.secureStore) } };
}

function playedDoor(device: PlayedDevice): HostDoor {
  const channels = channelsOf(device);
  return {
    operatingSystem: device.operatingSystem,
    signIns: device.providers.filter((provider) => provider === 'wechat' || provider === 'apple'),
    invoke(channel, method, argument) {
      const answer = channels[channel]?.[method];
      if (!answer) throw new HostError('missing');
      return answer(argument);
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
    ...(providers.includes('wechat') && { wechat: playedWechat }),
    ...(providers.includes('apple') && { apple: { signIn: signInWithPlayedApple } }),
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
