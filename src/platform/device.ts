import type { Observable } from '../base/store';

export interface Device {
  /** Preferred languages as tags, best first; changes when the user changes them on the device. */
  readonly locales: Observable<readonly string[]>;
  /** For example `Asia/Shanghai`. */
  timeZone(): string;
  /** The name of the operating system as the service knows it, for example `Android` or `ohos`. */
  readonly operatingSystem: string;
  /** False while the device knows that it has no connection. With one, the service may still be out of reach. */
  readonly online: Observable<boolean>;
  /** Whether a person has touched the app, or pressed a key, in the last seconds. */
  isTouched(): boolean;
  /** Changes with each press of a person on something in the app. */
  readonly presses: Observable<number>;
  describe(): Promise<DeviceDescription>;
  readonly app: AppVersionInfo;
}

export interface DeviceDescription {
  readonly physical: boolean;
  readonly model: string | null;
  readonly release: string | null;
}

export interface AppVersionInfo {
  readonly version: string;
  readonly build: string;
  /** A name that the build shows in place of its version numbers. */
  readonly displayName?: string | undefined;
  /** The revision from which it was built. */
  readonly source?: string | undefined;
}
