import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import { createMiddleware } from 'hono/factory';
import { readToken, signToken } from './access-token';
import { type Message, Refusal } from './answers';
import type { Store, Table } from './store';

export interface Account {
  readonly id: number;
  readonly phone: string;
  readonly username: string;
  readonly createdAt: string;
  readonly lastOpenedAt?: string;
  /** Where this family's days begin and end, for those who live in many time zones. */
  readonly timeZone?: string;
}

interface Session {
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
  readonly signedIn: MiddlewareHandler<{ Variables: { user: User; session: Session } }>;

  readonly #store: Store;
  readonly #sessions: Table<Session>;
  readonly #secret: string;
  readonly #expired = new Set<string>();

  constructor(store: Store) {
    this.#store = store;
    this.#sessions = store.table('sessions');
    this.#secret = store.secret('access-token');
    this.signedIn = createMiddleware(async (c, next) => {
      const { user, session } = this.#whoSends(c.req.header('authorization'));
      c.set('user', user);
      c.set('session', session);
      await next();
    });
  }

  /** Whoever has this account, signed in or not. */
  userOf(accountId: number | string): User | undefined {
    const account = this.#store.table<Account>('accounts').get(String(accountId));
    return account && { account, table: (name) => this.#store.table(`${account.id}/${name}`) };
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

  /** For tests: the token counts as expired from now on. */
  expire(authorization: string): void {
    this.#expired.add(authorization);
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

  #whoSends(authorization = ''): { user: User; session: Session } {
    const token = /^Bearer (\S+)$/.exec(authorization)?.[1];
    if (token === undefined) throw notSignedIn();
    const claims = this.#expired.has(authorization) ? undefined : readToken(token, this.#secret);
    const session = this.#sessions.get(claims?.sid ?? '');
    const user = this.userOf(claims?.sub ?? '');
    if (!session || !user) throw sessionOver();
    return { user, session };
  }
}
