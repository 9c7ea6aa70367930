import type { Api } from '../foundation/api';
import type { DistributionContext } from '../foundation/distribution';
import type { ServiceRegion } from '../foundation/region';
import type { RemoteConfigStore } from '../foundation/remote-config';
import type { HostChannels } from '../platform/host-channels';
import type { AppleSdk } from './apple-sign-in';
import type { AuthState } from './auth-state';
import type { LastLoginMethodStore } from './last-login-method';
import type { WechatClient } from './wechat-client';

/** What the pages need on which somebody signs in. */
export interface SignInServices {
  readonly region: ServiceRegion;
  readonly distribution: DistributionContext;
  readonly config: RemoteConfigStore;
  readonly lastLoginMethod: LastLoginMethodStore;
  readonly api: Api;
  readonly auth: Pick<AuthState, 'signIn' | 'rotateAuthenticatedTokens'>;
  readonly host: SignInHost;
  /** Tells the service that a sign-in failed, without saying whose. */
  readonly reportFailure: (error: unknown) => void;
}

/** The ways to sign in that the device itself brings along. A browser has none of them. */
export interface SignInHost {
  readonly operatingSystem: string;
  readonly channels: HostChannels;
  /** One for the whole app: WeChat answers one question at a time. */
  readonly wechat: WechatClient | null;
  readonly apple: AppleSdk | null;
}
