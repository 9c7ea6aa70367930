import type { Account, Identity } from '../server/sessions';
import type { Store, Table } from '../server/store';

/** A person as a provider knows them. */
export interface Person {
  readonly provider: string;
  readonly subject: string;
  readonly name: string;
}

/** Every account, and the ways that lead into it. A phone or a person at a provider belongs to one account at most. */
export class Accounts {
  readonly #store: Store;
  readonly #accounts: Table<Account>;

  constructor(store: Store) {
    this.#store = store;
    this.#accounts = store.table('accounts');
  }

  withPhone(phone: string): Account | undefined {
    return [...this.#accounts.values()].find((account) => account.phone === phone);
  }

  withPerson(person: Person): Account | undefined {
    return [...this.#accounts.values()].find((account) => isLinked(account, person));
  }

  open(entry: Pick<Account, 'phone' | 'identities'>, nameOf: (id: number) => string): Account {
    const id = 10_000 + this.#store.nextNumber('accounts');
    const account: Account = { id, ...entry, username: nameOf(id), createdAt: new Date().toISOString() };
    this.#accounts.set(String(id), account);
    return account;
  }

  /** Starts from the account as it is now: another request may have changed it since this one arrived. */
  change({ id }: Pick<Account, 'id'>, edit: (account: Account) => Partial<Account>): Account {
    const account = this.#accounts.get(String(id));
    if (!account) throw new Error(`Account ${id} is gone`);
    const changed = { ...account, ...edit(account) };
    this.#accounts.set(String(id), changed);
    return changed;
  }

  remove({ id }: Account): void {
    this.#accounts.delete(String(id));
    this.#store.remove(String(id));
  }

  smsIdentity(): Identity {
    return this.#identity({ provider: 'SMS', subject: null, name: null });
  }

  personIdentity(person: Person): Identity {
    return this.#identity(person);
  }

  #identity(who: Pick<Identity, 'provider' | 'subject' | 'name'>): Identity {
    return { id: this.#store.nextNumber('identities'), ...who, verifiedAt: new Date().toISOString() };
  }
}

export const maskedPhone = (phone: string): string => `${phone.slice(0, 3)}****${phone.slice(-4)}`;

export const hasSmsSignIn = ({ identities }: Account): boolean => identities.some(({ provider }) => provider === 'SMS');

export const isOf = (identity: Identity, { provider, subject }: Person): boolean =>
  identity.provider === provider && identity.subject === subject;

export const isLinked = ({ identities }: Account, person: Person): boolean =>
  identities.some((identity) => isOf(identity, person));
