import { requestAppleCredential } from '../auth/apple-sign-in';
import { resolveLoginEntryKind } from '../auth/login-entries';
import { loadLoginEntryPolicy } from '../auth/login-entry-policy';
import { hasWechat, type SignInServices } from '../auth/sign-in-services';
import { SocialAuthService } from '../auth/social-auth-service';
import { Loader } from '../base/loader';
import type { ServiceRegion } from '../foundation/region';
import { FennostradaAccountOperationError } from './account-errors';
import { isSms, providerCode, type AccountIdentity, type AccountOverview } from './account-records';
import { AccountService, type DeletionCredential } from './account-service';
import { deletionProof, type DeletionProof } from './deletion-proof';
import { isAnswerLost, settle } from './lost-answers';

export interface AccountSecurityParts {
  readonly signIn: SignInServices;
  /** Aborts when the session ends. */
  readonly session: AbortSignal;
  /** Ends the session of an account that is deleted, if it still goes on, and removes all that this device keeps of it. */
  readonly forgetAccount: () => Promise<void>;
}

/** The ways to sign in to the account, and what can be done with them on this device. */
export class AccountSecurity {
  readonly account: AccountService;
  readonly overview: Loader<AccountOverview>;
  readonly identities: Loader<readonly AccountIdentity[]>;
  readonly region: ServiceRegion;
  readonly #parts: AccountSecurityParts;

  constructor(parts: AccountSecurityParts) {
    this.#parts = parts;
    this.account = new AccountService(parts.signIn.api);
    this.region = parts.signIn.region;
    this.overview = new Loader(() => this.account.fetchAccountOverview());
    this.identities = new Loader(() => this.account.fetchIdentities());
  }

  async reload(): Promise<void> {
    await Promise.all([this.overview.reload(), this.identities.reload()]);
  }

  get hasWechat(): boolean {
    return hasWechat(this.#parts.signIn);
  }

  /** The mobile app helps those who are on the web, but no guardian whose phone's app has no WeChat. */
  get isOnWeb(): boolean {
    return this.#parts.signIn.host.operatingSystem === 'Web';
  }

  /** What the operators want to offer beside the ways that are there. */
  bindCandidates(identities: readonly AccountIdentity[]): readonly string[] {
    const { config } = this.#parts.signIn;
    const available = { wechat: this.region === 'CN', apple: false, huawei: false };
    return loadLoginEntryPolicy(config)
      .filter((entry) => entry.provider !== 'sms' && resolveLoginEntryKind(entry, available) !== null)
      .map(({ provider }) => provider.toUpperCase())
      .filter((provider) => !identities.some((identity) => providerCode(identity.provider) === provider));
  }

  async bindProvider(provider: string): Promise<void> {
    if (provider === 'APPLE') throw new FennostradaAccountOperationError('appleManageNeedsIos');
    if (provider !== 'WECHAT') throw new FennostradaAccountOperationError('bindUnsupported');
    if (!this.hasWechat) throw new FennostradaAccountOperationError(this.isOnWeb ? 'weChatManageNeedsMobile' : 'bindUnsupported');
    await this.#settled(
      () => this.#social.bindWechatIdentity(),
      (ways) => ways.some((way) => providerCode(way.provider) === provider),
    );
  }

  async makePrimary({ id }: AccountIdentity): Promise<void> {
    await this.#settled(
      () => this.account.setPrimaryIdentity(id),
      (ways) => ways.some((way) => way.id === id && way.primary),
    );
  }

  async bindPhone(code: string): Promise<void> {
    await this.#settled(
      () => this.account.bindPhoneIdentity(code),
      (ways) => ways.some(isSms),
    );
  }

  /** `phoneCode` proves a guardian who turns off signing in by text message. Other providers are asked for a proof themselves. */
  async unbind(identity: AccountIdentity, phoneCode: string): Promise<void> {
    const unbind = async () => {
      if (isSms(identity)) return this.account.unbindIdentityWithCode(identity.id, phoneCode);
      const provider = providerCode(identity.provider);
      if (provider === 'APPLE') throw new FennostradaAccountOperationError('appleManageNeedsIos');
      if (provider !== 'WECHAT') throw new FennostradaAccountOperationError('unbindUnsupported');
      if (!this.hasWechat) {
        throw new FennostradaAccountOperationError(this.isOnWeb ? 'weChatManageNeedsMobile' : 'unbindUnsupported');
      }
      const code = await this.#social.requestWechatAuthorizationCode({
        purpose: 'REAUTHENTICATE',
        operation: 'UNBIND_WECHAT',
      });
      return this.account.unbindWechatIdentity({ code, platform: 'Android' });
    };
    await this.#settled(unbind, (ways) => !ways.some(({ id }) => id === identity.id));
  }

  /** For a guardian who has just been verified on WeChat's page. */
  async unbindProvenWechat(): Promise<void> {
    await this.#settled(
      () => this.account.unbindWechatIdentity(),
      (ways) => !ways.some((way) => providerCode(way.provider) === 'WECHAT'),
    );
  }

  /** Fails where the account can't be deleted on this device. */
  deletionProof(overview: AccountOverview): DeletionProof {
    const { host } = this.#parts.signIn;
    const huawei = host.operatingSystem === 'ohos';
    return deletionProof(overview, this.identities.state.get().content ?? [], {
      wechat: this.hasWechat,
      huawei,
      apple: host.apple !== null,
      web: this.isOnWeb,
    });
  }

  async deleteWithProvider(provider: Exclude<DeletionProof, 'SMS'>): Promise<void> {
    if (provider === 'WECHAT') {
      const code = await this.#social.requestWechatAuthorizationCode({
        purpose: 'REAUTHENTICATE',
        operation: 'DELETE_ACCOUNT',
      });
      return this.deleteAccount({ provider, code, platform: 'Android' });
    }
    if (provider === 'APPLE') {
      return this.deleteAccount({ provider, ...(await requestAppleCredential(this.#parts.signIn.host.apple)) });
    }
    const { idToken, ...credential } = await this.#social.requestHuaweiCredential();
    return this.deleteAccount({ provider, ...credential, identityToken: idToken, platform: 'HarmonyOS' });
  }

  /** Deletes the account, and everything of it on this device. */
  async deleteAccount(credential: DeletionCredential): Promise<void> {
    const { session, forgetAccount } = this.#parts;
    try {
      await settle(
        () => this.account.deleteAccount(credential),
        // If the account is deleted, this request is refused and ends the session.
        async () => (await this.account.fetchAccountOverview(), null),
      );
    } catch (error) {
      if (!isAnswerLost(error) || !session.aborted) throw error;
    }
    await forgetAccount();
  }

  get #social(): SocialAuthService {
    return new SocialAuthService(this.#parts.signIn);
  }

  async #settled(act: () => Promise<unknown>, holds: (ways: readonly AccountIdentity[]) => boolean): Promise<void> {
    await settle(
      async () => (await act(), true),
      async () => holds(await this.account.fetchIdentities()) || null,
    );
    await this.reload();
  }
}
