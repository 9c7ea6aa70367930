import { isJsonObject, textIfAny } from '../base/json';
import { isTimeout, withTimeout } from '../base/timing';
import { HostError, MissingHostError, type HostChannels } from './host-channels';
import { mayOpen, type Links } from './links';
import type { Platform } from './platform';
import { AppleCancelledError, type AppleSdk, type WechatAuthResponse, type WechatSdk } from './sign-in-providers';

/**
 * What a shell around the app, such as a phone's, puts into the page as `fennostradaHost` before the app runs. HOST.md tells
 * everything that goes through it.
 */
export interface HostDoor {
  /** As the service knows it: `Android`, `iOS`, `ohos`, `macOS`. */
  readonly operatingSystem: string;
  readonly model?: string;
  readonly release?: string;
  /** Sign-ins that this device has. That of Huawei answers for itself. */
  readonly signIns?: readonly ('wechat' | 'apple')[];
  /** Answers, also later; or fails with a `code`. */
  invoke(channel: string, method: string, argument?: unknown): unknown;
}

const hostWaitMs = 5_000;

/** They ask a person or open another app: who calls them knows how long that may take. */
const limitedByCallers = ['signIn', 'sendAuthorization'];

/** The browser's platform with what only the host around it has. */
export function hostedPlatform(browser: Platform, door: HostDoor): Platform {
  const { operatingSystem, model = null, release = null, signIns = [] } = door;
  const host = channelsThrough(door, browser.host);
  return {
    ...browser,
    device: { ...browser.device, operatingSystem, describe: async () => ({ physical: true, model, release }) },
    host,
    links: hostLinks(host, browser.links),
    providers: {
      wechat: signIns.includes('wechat') ? hostWechat(host) : null,
      visitWechat: null,
      apple: signIns.includes('apple') ? hostApple(host) : null,
    },
  };
}

const files = 'com.quenmarsh.shared/installation_security';

function channelsThrough(door: HostDoor, page: HostChannels): HostChannels {
  return {
    async invoke(channel, method, argument) {
      // The app's files lie in the page's own storage: no host knows where.
      if (channel === files) return page.invoke(channel, method, argument);
      const asked = (async () => door.invoke(channel, method, argument))();
      const answer = limitedByCallers.includes(method) ? asked : withTimeout(asked, hostWaitMs);
      return answer.catch((error: unknown) => {
        throw failureOf(error, channel, method);
      });
    },
  };
}

/** A host can't throw the app's own errors: it says by a code what went wrong. Without one it doesn't know the method. */
function failureOf(error: unknown, channel: string, method: string): Error {
  if (isTimeout(error)) return new HostError('timeout', `${channel} ${method}: no answer`);
  const { code = 'missing', message, details } = Object(error) as Partial<HostError>;
  return code === 'missing' ? new MissingHostError(channel, method) : new HostError(String(code), message, details);
}

const followedKey = 'followed-link';

function hostLinks(host: HostChannels, browser: Links): Links {
  return {
    async openExternally(url) {
      if (!mayOpen(url)) return false;
      return host.invoke('links', 'open', { url }).then(
        (opened) => opened === true,
        (error: unknown) => (error instanceof MissingHostError ? browser.openExternally(url) : false),
      );
    },
    async initial() {
      const link = await host.invoke('links', 'initial').catch((error: unknown) => {
        if (error instanceof MissingHostError) return null;
        throw error;
      });
      // A page that is loaded again has followed the link that started it.
      if (typeof link !== 'string' || sessionStorage.getItem(followedKey) === link) return null;
      sessionStorage.setItem(followedKey, link);
      return link;
    },
    subscribe: (listener) => onMessage('link', (link) => void (typeof link === 'string' && listener(link))),
    closeApp: () => void host.invoke('links', 'close').catch(browser.closeApp),
  };
}

function hostWechat(host: HostChannels): WechatSdk {
  const ask = async (method: string, argument?: unknown) => (await host.invoke('wechat', method, argument)) === true;
  return {
    register: (appId, universalLink) => ask('register', { appId, universalLink }),
    isInstalled: () => ask('isInstalled'),
    sendAuthorization: (request) => ask('sendAuthorization', request),
    onAuthorization: (listener) => onMessage('wechat', (answer) => listener(wechatAnswer(answer))),
  };
}

function wechatAnswer(answer: unknown): WechatAuthResponse {
  const { errorCode, code, state } = isJsonObject(answer) ? answer : {};
  return { errorCode: Number(errorCode ?? 0), code: textIfAny(code), state: textIfAny(state) };
}

function hostApple(host: HostChannels): AppleSdk {
  return {
    async authorize() {
      const answer = await host.invoke('apple', 'signIn').catch((error: unknown) => {
        throw error instanceof HostError && error.code === 'cancelled' ? new AppleCancelledError() : error;
      });
      // Apple may leave out the identity token.
      const { authorizationCode, identityToken } = isJsonObject(answer) ? answer : {};
      return { authorizationCode: textIfAny(authorizationCode) ?? '', identityToken: textIfAny(identityToken) ?? '' };
    },
  };
}

/** What a host tells unasked comes as an event of the window, which every shell can send. */
function onMessage(name: 'link' | 'wechat', take: (message: unknown) => void): () => void {
  const type = `fennostrada:${name}`;
  const listener = (event: Event) => take((event as CustomEvent<unknown>).detail);
  addEventListener(type, listener);
  return () => removeEventListener(type, listener);
}
