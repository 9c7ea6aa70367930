/** A device that a browser can play, with what its host brings along. */
export interface PlayedDevice {
  readonly title: string;
  readonly operatingSystem: string;
  /** Where the app was installed from. */
  readonly store: string;
  readonly providers: readonly ('wechat' | 'visitWechat' | 'huawei' | 'apple')[];
}

export const playedDevices: Readonly<Record<string, PlayedDevice>> = {
  android: { title: 'An Android phone with WeChat', operatingSystem: 'Android', store: 'official', providers: ['wechat'] },
  xiaomi: { title: 'A Xiaomi phone with its own store', operatingSystem: 'Android', store: 'xiaomi', providers: ['wechat'] },
  harmony: { title: 'A HarmonyOS phone with a HUAWEI ID', operatingSystem: 'ohos', store: 'huawei', providers: ['huawei'] },
  iphone: { title: 'An iPhone with an Apple ID', operatingSystem: 'iOS', store: 'official', providers: ['apple'] },
  web: {
    title: 'A browser that has WeChat as a web page',
    operatingSystem: 'Web',
    store: 'official',
    providers: ['visitWechat'],
  },
};

const key = 'played-device';

/** Null for the browser as it is. */
export const chosenDevice = (): PlayedDevice | null => playedDevices[localStorage.getItem(key) ?? ''] ?? null;

/** Starts over as another device: nothing of the last one is there. */
export async function becomeDevice(name: string): Promise<void> {
  await new Promise((done) => {
    const removal = indexedDB.deleteDatabase('fennostrada');
    removal.addEventListener('success', done);
    removal.addEventListener('error', done);
    removal.addEventListener('blocked', done);
  });
  localStorage.clear();
  if (name in playedDevices) localStorage.setItem(key, name);
  location.assign('/');
}
