/** Sign-in with the accounts of other companies, as far as the device supports it. A browser has none. */
export interface SignInProviders {
  readonly wechat: WechatSdk | null;
  /** WeChat as a web page, for devices without its app. */
  readonly visitWechat: VisitProvider | null;
  readonly apple: AppleSdk | null;
}

/** Takes the whole page to a provider, from which the user comes back to the app's own callback page. Never resolves. */
export type VisitProvider = (visit: ProviderVisit) => Promise<never>;

export interface ProviderVisit {
  readonly purpose: 'LOGIN' | 'BIND_IDENTITY' | 'REAUTHENTICATE';
  /** What the user proves their identity for. */
  readonly operation?: 'DELETE_ACCOUNT' | 'UNBIND_WECHAT';
  /** The user who is signed in, if any. */
  readonly userId: string | null;
  /** Sends to the service as the user who is signed in. */
  readonly post: (path: string, body: unknown) => Promise<unknown>;
}

/** WeChat on this device, as the host gives it. */
export interface WechatSdk {
  readonly register: (appId: string, universalLink: string | null) => Promise<boolean>;
  readonly isInstalled: () => Promise<boolean>;
  /** Opens WeChat with the question; false when it doesn't open. */
  readonly sendAuthorization: (request: WechatAuthRequest) => Promise<boolean>;
  /** Answers come here once the user has returned. Returns the function that ends the subscription. */
  readonly onAuthorization: (listener: (response: WechatAuthResponse) => void) => () => void;
}

export interface WechatAuthRequest {
  readonly scope: string;
  /** Comes back with the answer, and shows that it belongs to this question. */
  readonly state: string;
  readonly nonAutomatic: boolean;
}

export interface WechatAuthResponse {
  readonly errorCode: number;
  readonly code: string | null;
  readonly state: string | null;
}

/** Sign in with Apple, on devices that have it. */
export interface AppleSdk {
  /** Rejects with an `AppleCancelledError` when the user closes the question. */
  readonly authorize: () => Promise<AppleCredential>;
}

export interface AppleCredential {
  readonly authorizationCode: string;
  readonly identityToken: string;
}

export class AppleCancelledError extends Error {
  override readonly name = 'AppleCancelledError';
}
