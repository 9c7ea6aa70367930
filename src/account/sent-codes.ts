import { pauseLeft } from '../auth/sms-code-form';
import { list, text } from '../base/json';
import { ApiRequestError } from '../foundation/api';
import { Setting } from '../foundation/setting';
import type { Preferences } from '../platform/preferences';
import { isAnswerLost } from './lost-answers';

/**
 * Knows which code may have reached a phone, also when the answer to the request got lost or the page was opened anew.
 * A code is named by what it is for and by the number that it goes to.
 */
export class SentCodes {
  /** The name of the last one, and when it was asked for. */
  readonly #last: Setting<readonly string[]>;

  constructor(records: Preferences) {
    this.#last = new Setting(records, 'fennostrada_last_code_sent_v2', list(text), []);
  }

  async request(name: string, ask: () => Promise<unknown>): Promise<void> {
    const before = this.#last.get();
    await this.#note([name, String(Date.now())]);
    try {
      await ask();
    } catch (error) {
      // This one isn't on its way. The one before may be.
      if (!isAnswerLost(error)) await this.#note(before);
      throw error;
    }
  }

  /** The same for a guardian who can't enter one yet: while the service sends no other, the last one will do. */
  async requestFirst(name: string, ask: () => Promise<unknown>): Promise<void> {
    const [last, time] = this.#last.get();
    const mayBeThere = last === name && pauseLeft(Number(time)) > 0;
    try {
      await this.request(name, ask);
    } catch (error) {
      if (!(mayBeThere && error instanceof ApiRequestError && error.status === 429)) throw error;
    }
  }

  /** Without this record the next code only comes later. */
  #note(sent: readonly string[]): Promise<void> {
    return this.#last.change(sent).catch(() => undefined);
  }
}
