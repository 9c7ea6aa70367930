import { randomInt } from 'node:crypto';
import { Refusal } from '../server/answers';

interface SentCode {
  readonly code: string;
  readonly sentAt: number;
  readonly wrongTries: number;
}

const waitBeforeNext = 60_000;
const goodFor = 5 * 60_000;
const triesAllowed = 5;

/** The codes that prove who holds a phone. */
export class SmsCodes {
  readonly #sent = new Map<string, SentCode>();
  readonly #deliver: (phone: string, code: string) => void;

  constructor(deliver: (phone: string, code: string) => void) {
    this.#deliver = deliver;
  }

  send(phone: string): void {
    const seconds = Math.ceil(((this.#sent.get(phone)?.sentAt ?? 0) + waitBeforeNext - Date.now()) / 1000);
    if (seconds > 0) {
      throw new Refusal(429, 'TOO_MANY_REQUESTS', {
        zh: `验证码已发送，请 ${seconds} 秒后再试`,
        en: `We have just sent a code. Please wait ${seconds} seconds before you ask for another`,
      });
    }
    const code = String(randomInt(10_000)).padStart(4, '0');
    this.#sent.set(phone, { code, sentAt: Date.now(), wrongTries: 0 });
    this.#deliver(phone, code);
  }

  /** A code works once, and only for a while. */
  redeem(phone: string, code: string): void {
    const sent = this.#sent.get(phone);
    if (!sent || Date.now() - sent.sentAt > goodFor || sent.wrongTries >= triesAllowed) {
      throw new Refusal(400, 'SMS_CODE_EXPIRED', {
        zh: '验证码已失效，请重新获取',
        en: 'This code no longer works. Please ask for a new one',
      });
    }
    if (sent.code !== code) {
      this.#sent.set(phone, { ...sent, wrongTries: sent.wrongTries + 1 });
      throw new Refusal(400, 'SMS_CODE_INVALID', { zh: '验证码不正确', en: 'This code isn’t right' });
    }
    this.#sent.delete(phone);
  }

  lastFor(phone: string): string | undefined {
    return this.#sent.get(phone)?.code;
  }
}
