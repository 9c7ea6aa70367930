import { anything, flag, object, optional, orElse, text, under, type Read } from '../base/json';
import type { Api } from '../foundation/api';
import { accountIdentities, accountOverview, type AccountIdentity, type AccountOverview } from './account-records';
import { parseUserProfileResponse, type UserProfile } from './user-profile';

const requestId = under(['phoneChangeRequestId', 'requestId'], orElse(text, ''));

const phoneChangeSession = object({ requestId });
const pendingPhoneChange = object({ requestId, pendingPhone: optional(text), maskedPendingPhone: optional(text) });
const phoneVerifyResult = object({ sessionInvalidated: orElse(flag, false) });

type PhoneVerifyResult = Read<typeof phoneVerifyResult>;

/** Proves once more who holds the account, before it is deleted. What is blank isn't sent. */
export interface DeletionCredential {
  readonly provider: string;
  readonly phoneCode?: string | null;
  readonly authorizationCode?: string | null;
  readonly identityToken?: string | null;
  readonly code?: string | null;
  readonly openId?: string | null;
  readonly unionId?: string | null;
  readonly state?: string | null;
  readonly nonce?: string | null;
  readonly platform?: string | null;
}

/** What the service does with an account, one request each. */
export class AccountService {
  readonly #api: Api;

  constructor(api: Api) {
    this.#api = api;
  }

  fetchAccountOverview(): Promise<AccountOverview> {
    return this.#api.get('/api/user/account', accountOverview);
  }

  fetchIdentities(): Promise<readonly AccountIdentity[]> {
    return this.#api.get('/api/user/account/identities', accountIdentities);
  }

  setPrimaryIdentity(id: string): Promise<unknown> {
    return this.#post(`account/identities/${id}/primary`);
  }

  requestBindSmsCode(): Promise<unknown> {
    return this.#post('account/identities/sms/bind/send-code');
  }

  bindPhoneIdentity(phoneCode: string): Promise<unknown> {
    return this.#post('account/identities/sms/bind', { phoneCode });
  }

  requestUnbindSmsCode(id: string): Promise<unknown> {
    return this.#post(`account/identities/${id}/unbind/sms-code`);
  }

  unbindIdentityWithCode(id: string, phoneCode: string): Promise<unknown> {
    return this.#post(`account/identities/${id}/unbind`, { phoneCode });
  }

  unbindWechatIdentity(proof: { readonly code?: string; readonly platform?: string } = {}): Promise<unknown> {
    return this.#post('account/identities/provider/WECHAT/unbind', { provider: 'WECHAT', ...proof });
  }

  requestDeletionSmsCode(): Promise<unknown> {
    return this.#post('account/deletion/sms-code');
  }

  deleteAccount(credential: DeletionCredential): Promise<unknown> {
    const filled = Object.entries(credential).flatMap(([name, value]: [string, string | null | undefined]) =>
      value?.trim() ? [[name, value.trim()]] : [],
    );
    return this.#post('account/deletion', Object.fromEntries(filled));
  }

  /** To a first number. */
  sendPhoneVerifyCode(phone: string): Promise<UserProfile> {
    return this.#api.post('/api/user/profile/phone/send-code', { phone }, parseUserProfileResponse);
  }

  verifyPhoneCode(code: string): Promise<UserProfile> {
    return this.#api.post('/api/user/profile/phone/verify', { code }, parseUserProfileResponse);
  }

  sendCurrentPhoneCode(): Promise<unknown> {
    return this.#post('profile/phone/change/current/send-code');
  }

  async verifyCurrentPhoneCode(code: string): Promise<string> {
    const path = '/api/user/profile/phone/change/current/verify';
    return (await this.#api.post(path, { code }, phoneChangeSession)).requestId.trim();
  }

  /** Gives the number as it may be shown. */
  async sendNewPhoneCode(change: string, phone: string): Promise<string | null> {
    const path = '/api/user/profile/phone/change/new/send-code';
    const { maskedPendingPhone } = await this.#api.post(path, { requestId: change, phone }, pendingPhoneChange);
    return maskedPendingPhone?.trim() || null;
  }

  verifyNewPhoneCode(change: string, code: string): Promise<PhoneVerifyResult> {
    return this.#api.post('/api/user/profile/phone/change/verify', { requestId: change, code }, phoneVerifyResult);
  }

  cancelPhoneChange(change: string | null): Promise<unknown> {
    return this.#post('profile/phone/change/cancel', change ? { requestId: change } : {});
  }

  #post(path: string, body?: unknown): Promise<unknown> {
    return this.#api.post(`/api/user/${path}`, body, anything);
  }
}
