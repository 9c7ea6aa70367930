import { randomInt } from 'node:crypto';
import { Allowance } from '../server/allowance';
import { type Message, Refusal } from '../server/answers';

interface SentCode {
  readonly code: string;
  readonly sentAt: number;
  readonly wrongTries: number;
}

const second = 1000;
const minute = 60 * second;
const goodFor = 5 * minute;
const triesAllowed = 5;

/** The codes that prove who holds a phone. */
export class SmsCodes {
  readonly #sent = new Map<string, SentCode>();
  readonly #deliver: (phone: string, code: string) => void;

  readonly #oneForEachPhone = new Allowance(1, minute);
  /** Codes that nobody enters: many of them are somebody else's guesses. */
  readonly #unusedForEachPhone = new Allowance(10, 24 * 60 * minute);
  readonly #forEachSender = new Allowance(100, 60 * minute);

  constructor(deliver: (phone: string, code: string) => void) {
    this.#deliver = deliver;
  }

  /** The sender is where the request came from, whichever phone it names. */
  send(phone: string, sender: string): void {
    allow(this.#oneForEachPhone.take(phone), second, (seconds) => ({
      zh: `验证码已发送，请 ${seconds} 秒后再试`,
      en: `We have just sent a code. Please wait ${seconds} seconds before you ask for another`,
    }));
    const tooMany = (minutes: number): Message => ({
      zh: `获取验证码次数过多，请 ${minutes} 分钟后再试`,
      en: `Too many codes were asked for. Please try again in ${minutes} minutes`,
    });
    allow(this.#forEachSender.take(sender), minute, tooMany);
    allow(this.#unusedForEachPhone.take(phone), minute, tooMany);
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
    this.#oneForEachPhone.giveBack(phone);
    this.#unusedForEachPhone.giveBack(phone);
  }

  lastFor(phone: string): string | undefined {
    return this.#sent.get(phone)?.code;
  }
}

function allow(wait: number, unit: number, reason: (units: number) => Message): void {
  if (wait > 0) throw new Refusal(429, 'TOO_MANY_REQUESTS', reason(Math.ceil(wait / unit)));
}
