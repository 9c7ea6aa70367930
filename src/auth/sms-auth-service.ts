import { FormatError } from '../base/errors';
import { anything } from '../base/json';
import type { AuthResult } from './auth-result';
import { phoneNumberError, smsCodeError } from './phone-number';
import type { SignInServices } from './sign-in-services';

interface SmsAuthParts extends Pick<SignInServices, 'api'> {
  readonly auth: Pick<SignInServices['auth'], 'completeSignIn'>;
}

/** Signs in whoever holds the phone to which a code was sent. */
export class SmsAuthService {
  readonly #parts: SmsAuthParts;

  constructor(parts: SmsAuthParts) {
    this.#parts = parts;
  }

  async requestLoginSmsCode(phone: string): Promise<void> {
    refuse(phoneNumberError(phone));
    await this.#post('/api/auth/sms/send', { phone: phone.trim() });
  }

  async signInWithSmsCode(phone: string, code: string): Promise<AuthResult> {
    refuse(phoneNumberError(phone) ?? smsCodeError(code));
    const answer = await this.#post('/api/auth/sms/login', { phone: phone.trim(), code: code.trim() });
    return this.#parts.auth.completeSignIn(answer, 'sms');
  }

  #post(path: string, body: unknown): Promise<unknown> {
    return this.#parts.api.post(path, body, anything, { noAuth: true });
  }
}

function refuse(error: string | null): void {
  if (error !== null) throw new FormatError(error);
}
