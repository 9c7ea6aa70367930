import { randomUUID } from 'node:crypto';
import { Refusal } from '../server/answers';
import { wrong } from '../server/checks';
import type { Person } from './accounts';

/** Who can be found at any provider. */
const people = new Map([
  ['anna', 'Anna'],
  ['ben', 'Ben'],
  ['mei', '小美'],
]);

export const visitLives = 5 * 60_000;
const randomCode = (): string => randomUUID().replaceAll('-', '');

export const provenOperations = ['DELETE_ACCOUNT', 'UNBIND_WECHAT'] as const;
type ProvenOperation = (typeof provenOperations)[number];

/** A user who is on a provider's page, and will come back to the app with a ticket. */
export interface WebVisit {
  readonly provider: string;
  readonly purpose: 'LOGIN' | 'BIND_IDENTITY' | 'REAUTHENTICATE';
  readonly operation: ProvenOperation | null;
  /** The account that was signed in at the start. Only that one may finish the visit. */
  readonly accountId: number | null;
  readonly codeChallenge: string;
  readonly returnTo: string;
}

/** Values that can be taken once, and only for a while. */
class Takeaways<T> {
  readonly #values = new Map<string, { readonly value: T; readonly until: number }>();

  leave(value: T, key = randomCode()): string {
    this.#values.set(key, { value, until: Date.now() + visitLives });
    return key;
  }

  look(key: string): T | undefined {
    const found = this.#values.get(key);
    return found && found.until > Date.now() ? found.value : undefined;
  }

  take(key: string): T | undefined {
    const value = this.look(key);
    this.#values.delete(key);
    return value;
  }
}

/** Plays the companies through which users sign in: they name the person in exchange for a code that works once. */
export class PlayedProviders {
  readonly visits = new Takeaways<WebVisit>();
  readonly #codes = new Takeaways<{ readonly person: Person; readonly flowId: string | null }>();
  readonly #proofs = new Takeaways<Person>();

  /** With a `flowId` the code counts for that visit alone. An attacker who intercepts it lacks the visit's proof key. */
  codeFor(provider: string, name: string, flowId: string | null = null): string {
    const known = people.get(name) ?? wrong('person', { zh: '没有这个人', en: 'must be somebody who is known' });
    return this.#codes.leave({ person: { provider, subject: name, name: known }, flowId });
  }

  redeem(provider: string, code: string, flowId: string | null = null): Person {
    const found = this.#codes.take(code);
    if (found?.person.provider === provider && found.flowId === flowId) return found.person;
    throw new Refusal(400, 'PROVIDER_CODE_INVALID', {
      zh: '授权已失效，请重试',
      en: 'This authorization no longer works. Please try again',
    });
  }

  /** The owner has proven on a provider's page who they are, to do this one thing. */
  prove(accountId: number, operation: ProvenOperation, person: Person): void {
    this.#proofs.leave(person, `${accountId} ${operation}`);
  }

  takeProof(accountId: number, operation: ProvenOperation): Person | undefined {
    return this.#proofs.take(`${accountId} ${operation}`);
  }
}
