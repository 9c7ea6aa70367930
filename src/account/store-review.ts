/*
 * Finds out where the app can be rated and opens the first place that works. readStoreReviewConfig
 * joins the review entry with the store links for the platform, and storeReviewTargets puts the
 * addresses in order. launchStoreReview then walks through them: a store target may first be
 * handled inside the app by the host, and otherwise an address goes to the host or to the external
 * opener. Expected failures move on to the next target and end up in the outcome, while unexpected
 * errors are thrown.
 */
import { FormatError, StateError } from '../base/errors';
import { flag, object, orElse, text, textIfAny, type JsonObject } from '../base/json';
import type { RemoteConfigStore } from '../foundation/remote-config';
import { tryParseUri } from '../foundation/urls';
import { HostError, MissingHostError, type HostChannels } from '../platform/host-channels';

type Configuration = Pick<RemoteConfigStore, 'readRemoteConfigObject'>;

/** Where the app can be rated: its page of reviews, its page in the store, its page on the web. */
interface StoreReviewEntryConfig {
  readonly enabled: boolean;
  readonly reviewUrl: string | null;
  readonly storeUrl: string | null;
  readonly fallbackUrl: string | null;
}

interface StoreReviewTarget {
  readonly value: string;
  readonly kind: 'review' | 'store' | 'fallback';
}

type AppStoreReviewLaunchStatus = 'openedReview' | 'openedStore' | 'openedFallback' | 'failed' | 'noTarget' | 'disabled';

interface StoreReviewLaunchOutcome {
  readonly status: AppStoreReviewLaunchStatus;
  readonly error?: unknown;
}

/**
 * Ties the kind of a target to the status that reports it as opened.
 */
const openedAs = { review: 'openedReview', store: 'openedStore', fallback: 'openedFallback' } as const;

/** Null while the operators say nothing of it. */
export function readStoreReviewConfig(config: Configuration, platform: string): StoreReviewEntryConfig | null {
  // An empty object counts as no settings at all.
  const entry = filled(config.readRemoteConfigObject('client.storeReview'));
  if (!entry) return null;
  const links = resolveStoreLinks(config, platform);
  return {
    enabled: parseLenientBool(entry['enabled']),
    reviewUrl: textIfAny(entry['reviewUrl']) ?? links.reviewUrl,
    storeUrl: links.storeUrl,
    fallbackUrl: links.fallbackUrl,
  };
}

/** In the order in which they are tried. */
export function storeReviewTargets({ reviewUrl, storeUrl, fallbackUrl }: StoreReviewEntryConfig): readonly StoreReviewTarget[] {
  const targets = [
    { value: reviewUrl, kind: 'review' },
    { value: storeUrl, kind: 'store' },
    { value: fallbackUrl, kind: 'fallback' },
  ] as const;
  // Blank addresses are dropped here, so an empty list means that there is nothing to try.
  return targets.flatMap(({ value, kind }) => (value?.trim() ? [{ value, kind }] : []));
}

type StoreLinkSet = Omit<StoreReviewEntryConfig, 'enabled'>;

/** The store's addresses for this kind of device, which the operators give for updates. */
function resolveStoreLinks(config: Configuration, platform: string): StoreLinkSet {
  // A missing or empty settings object reads the same as a missing field, which lets callers chain
  // sources with ??.
  const read = (key: string, field: string) => textIfAny(filled(config.readRemoteConfigObject(key))?.[field]);
  const webPage = (key: string) => pageAddress(read(key, 'storeWebUrl'));
  switch (platform) {
    case 'android':
      // The address given for updates wins; the one for downloads only fills in for it.
      return {
        storeUrl: read('client.update.android', 'marketUrl') ?? read('client.download.android', 'marketUrl'),
        reviewUrl: null,
        fallbackUrl: webPage('client.update.android'),
      };
    case 'ios': {
      const appStore = read('client.update.ios', 'appStoreUrl');
      const web = webPage('client.update.ios');
      // Without an App Store address the web page takes the store's place. The fallback is then
      // null, so that the same page isn't tried twice.
      return { storeUrl: appStore ?? web, reviewUrl: writeReview(appStore), fallbackUrl: appStore && web };
    }
    case 'macos': {
      const appStore = read('client.update.macos', 'appStoreUrl');
      return { storeUrl: appStore, reviewUrl: writeReview(appStore), fallbackUrl: null };
    }
    case 'ohos':
    case 'harmony':
      return {
        storeUrl: read('client.update.harmony', 'marketUrl') ?? read('client.download.harmony', 'marketUrl'),
        reviewUrl: null,
        fallbackUrl: null,
      };
    default:
      // Other platforms, such as a browser, can only use a reviewUrl from the review entry itself.
      return { storeUrl: null, reviewUrl: null, fallbackUrl: null };
  }
}

interface StoreReviewDevice {
  /** In lower case. */
  readonly platform: string;
  /** Where this app was installed from. */
  readonly store: string;
  readonly host: HostChannels;
  readonly openExternally: (address: string) => Promise<boolean>;
}

/** Opens the first of these places that can be opened. */
export async function launchStoreReview(
  entry: StoreReviewEntryConfig | null,
  device: StoreReviewDevice,
): Promise<StoreReviewLaunchOutcome> {
  if (!entry) return { status: 'noTarget' };
  if (!entry.enabled) return { status: 'disabled' };
  const targets = storeReviewTargets(entry);
  if (targets.length === 0) return { status: 'noTarget' };
  // Keeps the latest error only. It stays undefined when the openers merely answered that they
  // couldn't open an address.
  let error: unknown;
  for (const { value, kind } of targets) {
    const address = tryParseUri(value.trim());
    if (!address) error = new FormatError('Invalid app store URL');
    else if (isLegacyXiaomiReview(address, device)) error = new StateError('Legacy Xiaomi review route is unsupported');
    else {
      // Only the store target has a route inside the app. Null means that the route isn't there
      // and the address is opened as usual; a failed status skips the address and goes on to the
      // next target.
      const byStore = kind === 'store' ? await openStoreReview(value, device) : null;
      if (byStore && byStore.status !== 'failed') return byStore;
      if (byStore) error = byStore.error;
      else if (await openAddress(value, device)) return { status: openedAs[kind] };
    }
  }
  return { status: 'failed', error };
}

const isAndroid = ({ platform }: StoreReviewDevice): boolean => platform === 'android';
const isHarmony = ({ platform }: StoreReviewDevice): boolean => platform === 'ohos' || platform === 'harmony';

/** Xiaomi's store has given up the pages on which it took reviews. */
function isLegacyXiaomiReview({ protocol, host }: URL, device: StoreReviewDevice): boolean {
  const reviews = ['comments', 'editcomment'].includes(host.toLowerCase());
  // The store from which the app was installed decides, not the address alone; elsewhere on
  // Android the same address is tried.
  return isAndroid(device) && device.store === 'xiaomi' && ['market:', 'mimarket:'].includes(protocol) && reviews;
}

/**
 * Fields left out get defaults, so an empty answer reads as not handled.
 */
const storeAnswer = object({ handled: orElse(flag, false), status: orElse(text, ''), reason: orElse(text, '') });

/** Some stores take a review in the app. Null when this one doesn't. */
async function openStoreReview(storeUrl: string, device: StoreReviewDevice) {
  if (!isAndroid(device) && !isHarmony(device)) return null;
  try {
    // The store's name is sent on Android only; spreading false adds no field.
    const argument = { storeUrl, ...(isAndroid(device) && { packageChannel: device.store }) };
    const answer = await device.host.invoke('app_store_review', 'openStoreReview', argument);
    const { handled, status, reason } = storeAnswer(answer ?? {});
    if (!handled) return null;
    // A handled request counts as opened with these two statuses only. Any other one is a failure,
    // with the host's reason as its message if it gave one.
    if (status === 'openedReview' || status === 'openedStore') return { status } as const;
    return { status: 'failed', error: new StateError(reason || 'store launch failed') } as const;
  } catch (error) {
    // A host without this method is no failure: null lets the caller open the address instead.
    if (error instanceof MissingHostError) return null;
    if (error instanceof HostError || error instanceof FormatError) return { status: 'failed', error } as const;
    throw error;
  }
}

async function openAddress(url: string, device: StoreReviewDevice): Promise<boolean> {
  if (isAndroid(device) || isHarmony(device)) {
    try {
      // Only a strict true ends the attempt. Any other answer, or an error of the host, leads on
      // to the external opener.
      if ((await device.host.invoke('app_store_review', isAndroid(device) ? 'openMarket' : 'openLink', { url })) === true)
        return true;
    } catch (error) {
      if (!(error instanceof MissingHostError || error instanceof HostError)) throw error;
    }
  }
  // A rejection counts as not opened, so that the next target gets its turn.
  return device.openExternally(url).catch(() => false);
}

const filled = (value: JsonObject | null): JsonObject | null => (value && Object.keys(value).length > 0 ? value : null);

export function parseLenientBool(value: unknown): boolean {
  // Words outside this list, such as "no" or an empty text, mean off.
  if (typeof value === 'string') return ['true', '1', 'yes', 'on'].includes(value.trim().toLowerCase());
  return value === true || (typeof value === 'number' && value !== 0);
}

/** An address that shows something; one that would download a package instead is none. */
function pageAddress(address: string | null): string | null {
  const path = address && tryParseUri(address)?.pathname;
  return path && !/\.(apk|aab|ipa|dmg|pkg|hap|app|zip)$/i.test(path) ? address : null;
}

function writeReview(appStoreUrl: string | null): string | null {
  const address = appStoreUrl && tryParseUri(appStoreUrl);
  if (!address) return null;
  // Replaces an action that is already there and keeps the other parameters: "?mt=8" becomes
  // "?mt=8&action=write-review".
  address.searchParams.set('action', 'write-review');
  return address.href;
}
