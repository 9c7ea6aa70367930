import { InstallationError } from '../../base/errors';
import { isTimeout, withTimeout } from '../../base/timing';
import { HostError, MissingHostError, type HostChannels } from '../../platform/host-channels';
import type { BuildSettings } from '../build-settings';
import type { ServiceRegion } from '../region';

type DistributionChannel = 'ANDROID_GOOGLE_PLAY' | 'ANDROID_OFFICIAL_APK' | 'ANDROID_DOMESTIC_MARKET' | 'UNKNOWN';

const domesticStores = [
  'huawei',
  'xiaomi',
  'oppo',
  'vivo',
  'honor',
  'meizu',
  'yingyongbao',
  'baidu',
  'qihoo360',
  'wandoujia',
  'anzhi',
] as const;
const stores = ['google_play', 'official', 'global_official', ...domesticStores] as const;

type DistributionStore = (typeof stores)[number] | 'unknown';

/** How this package reached the device. */
export interface DistributionContext {
  readonly channel: DistributionChannel;
  readonly store: DistributionStore;
  /** The text from which this was read. */
  readonly rawChannel: string | null;
  /** True when no trusted source names the channel. */
  readonly unresolved: boolean;
  /** The host was too slow or failed: it may name the channel at the next try. */
  readonly unanswered?: boolean;
}

function unresolved(rawChannel: string | null): DistributionContext {
  return { channel: 'UNKNOWN', store: 'unknown', rawChannel, unresolved: true };
}

function channelOfStore(store: DistributionStore): DistributionChannel {
  if (store === 'google_play') return 'ANDROID_GOOGLE_PLAY';
  if (store === 'official') return 'ANDROID_OFFICIAL_APK';
  return domesticStores.some((domestic) => domestic === store) ? 'ANDROID_DOMESTIC_MARKET' : 'UNKNOWN';
}

/** Spellings that builds have used over the years, in capitals and with underscores. */
const playStoreNames = ['GOOGLE_PLAY', 'GOOGLEPLAY', 'PLAY_STORE', 'PLAYSTORE'];
const playChannelNames = [...playStoreNames, 'ANDROID_GOOGLE_PLAY'];
const otherAndroidChannelNames = [
  'ANDROID_OFFICIAL_APK',
  'ANDROIDOFFICIALAPK',
  'OFFICIAL_APK',
  'OFFICIALAPK',
  'OFFICIAL',
  'ANDROID_DOMESTIC_MARKET',
  'ANDROIDDOMESTICMARKET',
  'DOMESTIC_ANDROID',
  'DOMESTICANDROID',
  'DOMESTIC_MARKET',
  'DOMESTICMARKET',
];

const normalized = (setting: string) => setting.trim().replaceAll('-', '_').toUpperCase();

/** Settings can name the Play store only, because a package for any other store names it itself. */
function contextOfSettings(settings: BuildSettings): DistributionContext {
  const store = settings.distributionStore.trim();
  const channel = normalized(settings.distributionChannel);
  if (store) {
    const isPlayStore = [...playStoreNames, 'GOOGLE', 'PLAY', 'ANDROIDGOOGLEPLAY'].includes(normalized(store));
    if (!isPlayStore || otherAndroidChannelNames.includes(channel)) return unresolved(store);
    return { channel: 'ANDROID_GOOGLE_PLAY', store: 'google_play', rawChannel: store, unresolved: false };
  }
  const isPlayChannel =
    [...playChannelNames, 'ANDROIDGOOGLEPLAY'].includes(channel) ||
    (!otherAndroidChannelNames.includes(channel) && playChannelNames.includes(normalized(settings.legacyChannel)));
  return isPlayChannel ? { ...unresolved(null), channel: 'ANDROID_GOOGLE_PLAY' } : unresolved(null);
}

export async function loadDistributionContext(host: HostChannels, settings: BuildSettings): Promise<DistributionContext> {
  const answer = await askHost(host);
  const raw = typeof answer === 'string' ? answer.trim() : '';
  if (!raw) return { ...contextOfSettings(settings), unanswered: answer === undefined };
  const store = stores.find((known) => known === raw);
  if (!store) return unresolved(raw);
  const channel = channelOfStore(store);
  return { channel, store, rawChannel: raw, unresolved: channel === 'UNKNOWN' && store !== 'global_official' };
}

/** Undefined when it fails or takes too long. */
async function askHost(host: HostChannels): Promise<unknown> {
  try {
    return (await withTimeout(host.invoke('com.quenmarsh.fennostrada/distribution', 'getPackageChannel'), 1000)) ?? null;
  } catch (error) {
    if (error instanceof MissingHostError) return null;
    if (isTimeout(error) || error instanceof HostError) return undefined;
    throw error;
  }
}

/** The region that an installation from this channel serves; no other source decides it. */
export function trustedRegionOfChannel({ channel, unanswered }: DistributionContext): ServiceRegion {
  if (channel === 'UNKNOWN') {
    throw new InstallationError(unanswered ? 'host' : 'source', 'Trusted distribution channel is unavailable');
  }
  return channel === 'ANDROID_GOOGLE_PLAY' ? 'GLOBAL' : 'CN';
}
