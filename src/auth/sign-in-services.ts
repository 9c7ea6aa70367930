import type { SingleFlight } from '../base/single-flight';
import type { Api } from '../foundation/api';
import type { DistributionContext } from '../foundation/installation/distribution';
import type { ServiceRegion } from '../foundation/region';
import type { RemoteConfigStore } from '../foundation/remote-config';
import type { HostChannels } from '../platform/host-channels';
import type { AppleSdk, VisitProvider } from '../platform/sign-in-providers';
import type { Location } from '../ui/addresses';
import type { AuthState } from './auth-state';
import type { LastLoginMethodStore } from './last-login-method';
import type { RegionChoice } from './region-entry';
import type { WechatSdkClient } from './wechat-sdk-client';

/** Under this key the device remembers a user who has left for a provider's page, until they are back or the session changes. */
export const pendingWebOAuthStorageKey = 'fennostrada.social_web_oauth.pending.v1';

/** What the pages need on which users sign in. */
export interface SignInServices {
  readonly region: ServiceRegion;
  readonly distribution: DistributionContext;
  readonly config: RemoteConfigStore;
  readonly lastLoginMethod: LastLoginMethodStore;
  readonly api: Api;
  readonly auth: Pick<AuthState, 'signIn' | 'rotateAuthenticatedTokens' | 'userId'>;
  readonly host: SignInHost;
  /** The end of a sign-in on a provider's page opens the pages again. The new page then joins the same run. */
  readonly webSignIn: SingleFlight<WebOAuthOutcome>;
  /** Leads to the service of another region, where a guardian may choose it. */
  readonly regionChoice: RegionChoice | null;
  /** Tells the service that a sign-in failed, without saying whose. */
  readonly reportFailure: (error: unknown) => void;
}

/** Where the user goes next; or why it failed, and the page on which it was begun. */
export type WebOAuthOutcome = { readonly location: Location } | { readonly error: unknown; readonly wayBack: Location };

/** The ways to sign in that the device itself brings along. A browser has none of them. */
interface SignInHost {
  readonly operatingSystem: string;
  readonly channels: HostChannels;
  /** One for the whole app: WeChat answers one question at a time. */
  readonly wechat: Pick<WechatSdkClient, 'requestWechatAuthorizationCode'> | null;
  /** Where WeChat is a page and no app, it is asked there, and the user comes back later. */
  readonly visitWechat: VisitProvider | null;
  readonly apple: AppleSdk | null;
}

export const hasWechat = ({ region, host }: Pick<SignInServices, 'region' | 'host'>): boolean =>
  region === 'CN' && (host.wechat !== null || host.visitWechat !== null);
