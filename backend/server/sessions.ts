import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import { createMiddleware } from 'hono/factory';
import { readToken, signToken } from './access-token';
import { type Message, Refusal } from './answers';
import type { Store, Table } from './store';

/** One way to sign in to an account. */
export interface Identity {
  readonly id: number;
  readonly provider: string;
  /** The provider's name for the person. Null for text messages, which go to the account's phone, also when that changes. */
  readonly subject: string | null;
  readonly name: string | null;
  readonly verifiedAt: string;
}

/** A new number that is on its way to take the place of the old one. */
export interface PhoneChange {
  readonly requestId: string;
  /** Null until it is chosen. */
  readonly phone: string | null;
  readonly expiresAt: string;
}

export interface Account {
  readonly id: number;
  /** Proven to be in this family's hands. */
  readonly phone: string | null;
  /** A first number that isn't proven yet. */
  readonly unprovenPhone?: string;
  readonly phoneChange?: PhoneChange | null;
  readonly username: string;
  /** The primary one comes first. */
  readonly identities: readonly Identity[];
  /** The name of its file. */
  readonly picture?: string;
  readonly createdAt: string;
  /** Where this family's days begin and end, for those who live in many time zones. */
  readonly timeZone?: string;
}

export interface Session {
  readonly accountId: number;
  readonly refreshTokenHash: string;
  /** Of the token before, which still works in case its owner never got the answer with the new one. */
  readonly replacedTokenHash?: string;
  readonly provider: string;
  readonly signedInAt: string;
}

/** A person, with the records that belong to this person alone. */
export interface User {
  readonly account: Account;
  table<T>(name: string): Table<T>;
  /** Where the files of this person alone lie. */
  readonly folder: string;
}

export interface Tokens {
  readonly token: string;
  readonly refreshToken: string;
}

const hashOf = (token: string): string => createHash('sha256').update(token).digest('base64url');

const refused = (errorCode: string, reason: Message): Refusal => new Refusal(401, errorCode, reason);
const notSignedIn = (): Refusal => refused('UNAUTHORIZED', { zh: '请先登录', en: 'Please sign in' });
const sessionOver = (): Refusal =>
  refused('TOKEN_EXPIRED', { zh: '登录已过期，请重新登录', en: 'Your sign-in has expired. Please sign in again' });

export class Sessions {
  /** Seconds that an access token is good for. */
  accessTokenLifetime = 15 * 60;

  /** Puts the signed-in user into `c.var`, or refuses the request. */
  readonly signedIn: MiddlewareHandler<{ Variables: { user: User; session: Session; sessionId: string } }>;

  readonly #store: Store;
  readonly #sessions: Table<Session>;
  readonly #secret: string;
  readonly #expired = new Set<string>();

  constructor(store: Store) {
    this.#store = store;
    this.#sessions = store.table('sessions');
    this.#secret = store.secret('access-token');
    this.signedIn = createMiddleware(async (c, next) => {
      const { user, session, sessionId } = this.whoSends(c.req.header('authorization'));
      c.set('user', user);
      c.set('session', session);
      c.set('sessionId', sessionId);
      await next();
    });
  }

  /** The user who has this account, signed in or not. */
  userOf(accountId: number | string): User | undefined {
    const account = this.#store.table<Account>('accounts').get(String(accountId));
    if (!account) return undefined;
    const owner = String(account.id);
    return { account, table: (name) => this.#store.table(`${owner}/${name}`), folder: this.#store.folderOf(owner) };
  }

  begin(account: Account, provider: string): Tokens {
    return this.#issue(randomUUID(), { accountId: account.id, provider, signedInAt: new Date().toISOString() });
  }

  /** Trades a refresh token for new tokens. It works until the one that replaces it has been used in turn. */
  refresh(refreshToken: string): Tokens {
    const found = this.#find(refreshToken);
    if (!found) throw sessionOver();
    const [id, session] = found;
    return this.#issue(id, { ...session, replacedTokenHash: hashOf(refreshToken) });
  }

  end(refreshToken: string): void {
    const found = this.#find(refreshToken);
    if (found) this.#sessions.delete(found[0]);
  }

  /** New tokens for a session that goes on. Those before work until these have been used, in case they get lost. */
  renew(id: string, session: Session): Tokens {
    return this.#issue(id, { ...session, replacedTokenHash: session.refreshTokenHash });
  }

  /** Ends an account's sessions: all, those on other devices, or those that began in one way. */
  endAll(accountId: number, { except, provider }: { readonly except?: string; readonly provider?: string } = {}): void {
    for (const [id, session] of this.#sessions) {
      if (session.accountId !== accountId || id === except) continue;
      if (provider === undefined || session.provider === provider) this.#sessions.delete(id);
    }
  }

  isOpen(id: string): boolean {
    return this.#sessions.has(id);
  }

  /** For tests: the token counts as expired from now on. */
  expire(authorization: string): void {
    this.#expired.add(authorization);
  }

  /** Who is signed in with this token. */
  whoSends(authorization = ''): { user: User; session: Session; sessionId: string } {
    const token = /^Bearer (\S+)$/.exec(authorization)?.[1];
    if (token === undefined) throw notSignedIn();
    const claims = this.#expired.has(authorization) ? undefined : readToken(token, this.#secret);
    const sessionId = claims?.sid ?? '';
    const session = this.#sessions.get(sessionId);
    const user = this.userOf(claims?.sub ?? '');
    if (!session || !user) throw sessionOver();
    return { user, session, sessionId };
  }

  #issue(id: string, session: Omit<Session, 'refreshTokenHash'>): Tokens {
    const refreshToken = `${id}.${randomBytes(24).toString('base64url')}`;
    this.#sessions.set(id, { ...session, refreshTokenHash: hashOf(refreshToken) });
    const exp = Math.ceil(Date.now() / 1000) + this.accessTokenLifetime;
    return { token: signToken({ jti: randomUUID(), sub: String(session.accountId), sid: id, exp }, this.#secret), refreshToken };
  }

  #find(refreshToken: string): [string, Session] | undefined {
    const [id = ''] = refreshToken.split('.');
    const session = this.#sessions.get(id);
    const hash = hashOf(refreshToken);
    return session && [session.refreshTokenHash, session.replacedTokenHash].includes(hash) ? [id, session] : undefined;
  }
}
