import type { AudioDevice } from './audio-backend';
import type { Device } from './device';
import type { FirstScreens } from './first-screens';
import type { HostChannels } from './host-channels';
import type { Lifecycle } from './lifecycle';
import type { Links } from './links';
import type { Marks } from './marks';
import type { LoadPreferences } from './preferences';
import type { PrivateFiles } from './private-files';
import type { SecureStore } from './secure-store';
import type { ShareFile } from './sharing';
import type { ShortSounds } from './short-sounds';
import type { SignInProviders } from './sign-in-providers';
import type { Speech } from './speech';
import type { UserFiles } from './user-files';

/** Everything the app takes from the device, one small interface each. */
export interface Platform {
  readonly loadPreferences: LoadPreferences;
  readonly secureStore: SecureStore;
  readonly marks: Marks;
  readonly files: PrivateFiles;
  readonly userFiles: UserFiles;
  readonly firstScreens: FirstScreens;
  readonly host: HostChannels;
  readonly lifecycle: Lifecycle;
  readonly device: Device;
  readonly links: Links;
  readonly providers: SignInProviders;
  readonly audio: AudioDevice;
  readonly shortSounds: ShortSounds;
  readonly speech: Speech;
  readonly shareFile: ShareFile;
}
