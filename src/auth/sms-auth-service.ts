import { FormatError } from '../base/errors';
import { anything } from '../base/json';
import type { AuthResult } from './auth-result';
import { validatePhoneField, validateSmsCodeField } from './phone-number';
import type { SignInServices } from './sign-in-services';

interface SmsAuthParts extends Pick<SignInServices, 'api'> {
  readonly auth: Pick<SignInServices['auth'], 'signIn'>;
  /** The page on which the user signs in. */
  readonly page?: AbortSignal;
}

/** Signs in the user who holds the phone to which a code was sent. */
export class SmsAuthService {
  readonly #parts: SmsAuthParts;

  constructor(parts: SmsAuthParts) {
    this.#parts = parts;
  }

  async requestLoginSmsCode(phone: string): Promise<void> {
    refuse(validatePhoneField(phone));
    await this.#post('/api/auth/sms/send', { phone: phone.trim() });
  }

  /** Null when the answer came too late to count. */
  async signInWithSmsCode(phone: string, code: string): Promise<AuthResult | null> {
    refuse(validatePhoneField(phone) ?? validateSmsCodeField(code));
    const { auth, page } = this.#parts;
    const proof = { phone: phone.trim(), code: code.trim() };
    return auth.signIn(() => this.#post('/api/auth/sms/login', proof), 'sms', page);
  }

  #post(path: string, body: unknown): Promise<unknown> {
    return this.#parts.api.post(path, body, anything, { noAuth: true });
  }
}

function refuse(error: string | null): void {
  if (error !== null) throw new FormatError(error);
}
