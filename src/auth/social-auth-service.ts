import { anyObject, anything, orFail } from '../base/json';
import type { ProviderVisit } from '../platform/sign-in-providers';
import { requestAppleCredential } from './apple-sign-in';
import { requestHuaweiCredential, type HuaweiCredential } from './huawei-account';
import type { AppAuthLoginMethod } from './last-login-method';
import type { LoginEntryProvider } from './login-entry-policy';
import type { SignInServices } from './sign-in-services';
import { SocialLoginException } from './social-login-exception';

type SocialProvider = Exclude<LoginEntryProvider, 'sms'>;

interface SocialAuthParts extends Pick<SignInServices, 'api' | 'host' | 'region'> {
  readonly auth: Pick<SignInServices['auth'], 'signIn' | 'userId'>;
  /** The page on which the user signs in. */
  readonly page?: AbortSignal;
}

/** Signs in through an account that the user has with another company. */
export class SocialAuthService {
  readonly #parts: SocialAuthParts;

  constructor(parts: SocialAuthParts) {
    this.#parts = parts;
  }

  async signInWith(provider: SocialProvider): Promise<void> {
    switch (provider) {
      case 'wechat':
        return this.#exchange('wechat', '/api/auth/wechat/login', await this.#wechatProof({ purpose: 'LOGIN' }));
      case 'huawei':
        return this.#exchange('huawei', '/api/auth/huawei/login', {
          ...(await this.requestHuaweiCredential()),
          platform: 'HarmonyOS',
        });
      case 'apple': {
        const credential = await requestAppleCredential(this.#parts.host.apple);
        return this.#exchange('apple', '/api/auth/social/login', { provider: 'APPLE', ...credential });
      }
    }
  }

  /** Adds WeChat to the ways in which the signed-in user can sign in. */
  async bindWechatIdentity(): Promise<void> {
    await this.#parts.api.post('/api/auth/wechat/bind', await this.#wechatProof({ purpose: 'BIND_IDENTITY' }), anything);
  }

  /** Proves who holds the account, for signing in and for what needs a second proof. */
  async requestWechatAuthorizationCode(reason: Pick<ProviderVisit, 'purpose' | 'operation'>): Promise<string> {
    const { api, auth, region, host } = this.#parts;
    if (region === 'CN' && host.wechat) return host.wechat.requestWechatAuthorizationCode();
    if (region === 'CN' && host.visitWechat) {
      const noAuth = reason.purpose === 'LOGIN';
      const post = (path: string, body: unknown) => api.post(path, body, anything, { noAuth });
      return host.visitWechat({ ...reason, userId: auth.userId, post });
    }
    throw new SocialLoginException('unsupported', 'WeChat authorization is unsupported on this platform.');
  }

  async requestHuaweiCredential(): Promise<HuaweiCredential> {
    const { region, host } = this.#parts;
    if (region !== 'CN' || host.operatingSystem !== 'ohos') {
      throw new SocialLoginException('unsupported', 'Huawei authorization is unsupported on this platform.');
    }
    return requestHuaweiCredential(host.channels);
  }

  async #wechatProof(reason: Pick<ProviderVisit, 'purpose'>) {
    // The service knows WeChat under this platform alone, whatever the device is.
    return { code: await this.requestWechatAuthorizationCode(reason), platform: 'Android' };
  }

  async #exchange(method: AppAuthLoginMethod, path: string, proof: object): Promise<void> {
    const { api, auth, page } = this.#parts;
    await auth.signIn(() => api.post(path, proof, orFail(anyObject, '服务器响应异常'), { noAuth: true }), method, page);
  }
}
