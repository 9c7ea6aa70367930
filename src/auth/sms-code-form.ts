import { Store, type Observable } from '../base/store';
import { serverErrorCodeOf } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { maskLongIdentifier, phoneDigits, validatePhoneField, validateSmsCodeField } from './phone-number';
import { pauseLeft, requestCode } from './sent-code';
import type { SmsAuthService } from './sms-auth-service';

const { currentText } = textsOf('auth');

interface SmsCodeFormState {
  /** Digits only. */
  readonly phone: string;
  readonly code: string;
  readonly phoneError: string | null;
  readonly codeError: string | null;
  /** Says where the last code went. */
  readonly notice: string | null;
  /** When the code that the user waits for was sent, as `Date.now()` counts; 0 when there is none. */
  readonly sentAt: number;
  readonly sending: boolean;
  readonly signingIn: boolean;
  readonly signedIn: boolean;
  /** Whether the terms are agreed to, where that has to be said here. */
  readonly agreed: boolean;
}

/** The way of a user who signs in with a code from a text message. */
export class SmsCodeForm {
  readonly #service: SmsAuthService;
  readonly #errorText: (error: unknown) => string;
  readonly #state: Store<SmsCodeFormState>;

  /** `errorText` gives the user's words for a request that failed. */
  constructor(service: SmsAuthService, errorText: (error: unknown) => string, agreed: boolean) {
    this.#service = service;
    this.#errorText = errorText;
    this.#state = new Store<SmsCodeFormState>({
      phone: '',
      code: '',
      phoneError: null,
      codeError: null,
      notice: null,
      sentAt: 0,
      sending: false,
      signingIn: false,
      signedIn: false,
      agreed,
    });
  }

  get state(): Observable<SmsCodeFormState> {
    return this.#state;
  }

  setAgreed(agreed: boolean): void {
    this.#change({ agreed });
  }

  setPhone(text: string): void {
    const phone = phoneDigits(text);
    if (phone !== this.#state.get().phone) this.#change({ phone, phoneError: null, codeError: null });
  }

  /** The last digit signs in by itself. */
  setCode(code: string): void {
    if (code === this.#state.get().code) return;
    this.#change({ code, phoneError: null, codeError: null });
    if (validateSmsCodeField(code) === null) void this.signIn();
  }

  /** Whether a code is on its way. */
  async sendCode(): Promise<boolean> {
    const { phone, agreed, sending, sentAt } = this.#state.get();
    if (!agreed || sending || pauseLeft(sentAt) > 0) return false;
    const phoneError = validatePhoneField(phone);
    this.#change({ phoneError, codeError: null, notice: null });
    if (phoneError) return false;
    // What was typed belongs to the code before.
    this.#change({ sending: true, code: '' });
    try {
      const sentAt = await requestCode(() => this.#service.requestLoginSmsCode(phone));
      this.#change({ notice: currentText().authCore.codeSentTo({ phone: maskLongIdentifier(phone) }), sentAt });
      return true;
    } catch (error) {
      this.#change({ phoneError: this.#errorText(error) });
      return false;
    } finally {
      this.#change({ sending: false });
    }
  }

  async signIn(): Promise<void> {
    const { phone, code, agreed, signingIn } = this.#state.get();
    if (!agreed || signingIn) return;
    const phoneError = validatePhoneField(phone);
    const codeError = validateSmsCodeField(code);
    this.#change({ phoneError, codeError });
    if (phoneError || codeError) return;
    this.#change({ signingIn: true });
    try {
      const result = await this.#service.signInWithSmsCode(phone, code);
      this.#change({ signedIn: result !== null });
    } catch (error) {
      this.#change({ codeError: this.#errorText(error) });
      // It may have worked, and its answer got lost: only a new code helps.
      if (serverErrorCodeOf(error) === 'SMS_CODE_EXPIRED') this.#change({ sentAt: 0 });
    } finally {
      this.#change({ signingIn: false });
    }
  }

  #change(change: Partial<SmsCodeFormState>): void {
    this.#state.update((state) => ({ ...state, ...change }));
  }
}
