import { errorKind, StateError } from '../base/errors';
import { anyObject, anything, orFail } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { ApiRequestError, type Api, type ApiFailure } from '../foundation/api';
import type { ApiSession } from '../foundation/api-session';
import { logError, logWarn } from '../foundation/logger';
import type { SessionTokenStore } from '../foundation/session-tokens';
import type { LeftWork, UserRecords } from '../foundation/user-records';
import { parseAuthUserId, readAuthResult, type AuthResult } from './auth-result';
import type { AppAuthLoginMethod, LastLoginMethodStore } from './last-login-method';

interface AuthSession {
  /** Null while no user is signed in. */
  readonly userId: string | null;
  /** A sign-in is on its way: until it is done, nothing new may start for the user before. */
  readonly signingIn: boolean;
  /** Grows with every begin and end. So a second sign-in of the same user differs from the first. */
  readonly generation: number;
}

type AuthorizedSessionClearReason = 'accountDeletion' | 'failedLoginCommit' | 'orphanedSession';

/** What could not be sent before waits on this device for the same user. */
interface LogoutResult extends LeftWork {
  /** Whether the service has heard of it. */
  readonly revoked: boolean;
}

/** At a sign-out: how long unsent work is still sent, and then how long the service is told of the sign-out. */
const goodbyeTime = 4_000;
const logoutTime = 2_000;

interface AuthStateParts {
  readonly api: Api;
  readonly apiSession: Pick<ApiSession, 'prepareTokens'>;
  readonly tokens: SessionTokenStore;
  readonly lastLoginMethod: LastLoginMethodStore;
  /** Everything on this device that belongs to the user. */
  readonly records: Pick<UserRecords, 'owner' | 'adopt' | 'begin' | 'setAside' | 'clear'>;
  /** Removes what the device remembers of a user who has left for a provider's page: it counts in one session only. */
  readonly forgetWebSignIn: () => Promise<void>;
  /** Lets every room send what the service must still hear from the user who leaves. Fails when some of it could not be sent. */
  readonly sayGoodbye: () => Promise<unknown>;
  readonly recordAppOpen: () => Promise<void>;
}

/** Who is signed in, how that begins and how it ends. */
export class AuthState {
  readonly #parts: AuthStateParts;
  readonly #session = new Store<AuthSession>({ userId: null, signingIn: false, generation: 0 });
  /** One begin or end at a time: a sign-in that comes while a session ends waits until that one's data is gone. */
  readonly #changes = new SerialQueue();
  readonly #logout = new SingleFlight<LogoutResult>();
  readonly #orphanEnd = new SingleFlight<void>();
  #ended = false;

  constructor(parts: AuthStateParts) {
    this.#parts = parts;
  }

  get session(): Observable<AuthSession> {
    return this.#session;
  }

  get userId(): string | null {
    return this.#session.get().userId;
  }

  get signedIn(): boolean {
    return this.userId !== null;
  }

  /** Names this session of this user. It is only for comparing, and means nothing after the next start. */
  get sessionScopeKey(): string {
    const { userId, generation } = this.#session.get();
    return `${userId ?? 'anonymous'}:${generation}`;
  }

  /** The same while a user is signed in for certain, else null. */
  get currentSessionScopeKey(): string | null {
    return this.signedIn && !this.#session.get().signingIn ? this.sessionScopeKey : null;
  }

  isSameSessionScope(key: string | null): boolean {
    return key !== null && key === this.currentSessionScopeKey;
  }

  /**
   * Finds out at the start who is signed in. Fails while the service can't tell, and can be tried again.
   * `found` is called as soon as the device knows whose session it has, before the service has confirmed it.
   */
  async restoreSession(found?: (userId: string) => void): Promise<void> {
    const { api, apiSession, tokens, records, recordAppOpen } = this.#parts;
    const { session } = tokens;
    try {
      if (!(await apiSession.prepareTokens())) {
        // Finishes a sign-out that was cut off.
        await records.setAside().catch(report('leftover records'));
        return;
      }
      const { owner } = records;
      if (owner !== null) found?.(owner);
      const userId = parseAuthUserId(await api.get('/api/user/profile', orFail(anyObject, '个人资料响应格式异常')));
      await records.adopt(userId);
      this.#ended = false;
      this.#session.update((before) => ({ ...before, userId }));
      void recordAppOpen();
    } catch (error) {
      // What can't be removed now is removed before the next sign-in; it must not keep the app from starting.
      if (session.aborted) await this.endOrphanedSessionOnce().catch(report('session cleanup'));
      else throw isPassing(error) ? new StateError('暂时无法确认登录状态，请检查网络后重试', { cause: error }) : error;
    }
  }

  /**
   * Signs in with the service's answer to `ask`, whatever kind of proof that sends. An answer that comes too late is
   * dropped and gives null: `page` is closed by then, or a session has begun or ended since. When a step fails,
   * no user is signed in.
   */
  async signIn(ask: () => Promise<unknown>, method?: AppAuthLoginMethod, page?: AbortSignal): Promise<AuthResult | null> {
    const { sessionScopeKey } = this;
    const answer = await ask();
    return this.#changes.run(async () => {
      if (page?.aborted || sessionScopeKey !== this.sessionScopeKey) return null;
      const result = readAuthResult(answer);
      const { tokens, lastLoginMethod, recordAppOpen } = this.#parts;
      await this.#beginLoginSession(result.userId);
      try {
        await tokens.beginSession(result);
      } catch (error) {
        await this.#end('failedLoginCommit').catch(report('interactive login rollback'));
        throw error;
      }
      this.#ended = false;
      this.#session.update((before) => ({ userId: result.userId, signingIn: false, generation: before.generation + 1 }));
      void recordAppOpen();
      if (method) await lastLoginMethod.writeLastLoginMethod(method).catch(report('last login method persistence'));
      return result;
    });
  }

  /** Takes over the new tokens that the service issues when the signed-in user proves who they are. */
  rotateAuthenticatedTokens(answer: unknown): Promise<AuthResult> {
    return this.#changes.run(async () => {
      const result = readAuthResult(answer);
      if (result.userId !== this.userId) throw new StateError('认证操作返回了不一致的用户');
      const { tokens } = this.#parts;
      try {
        await tokens.saveAccessToken(tokens.session, result);
      } catch (error) {
        await this.#end('orphanedSession').catch(report('authenticated token rotation rollback'));
        throw error;
      }
      return result;
    });
  }

  /**
   * Signs out. From the first moment no user is signed in here, also after a restart. The service has a few seconds
   * to take what it doesn't know yet; then everything else of the user goes from this device, whatever it answers.
   * A second tap joins the first: it must not cut its goodbye short.
   */
  logout(): Promise<LogoutResult> {
    return this.#logout.join(() => this.#leave());
  }

  endSession(reason: AuthorizedSessionClearReason): Promise<void> {
    return this.#changes.run(() => this.#end(reason));
  }

  /** Of a deleted account nothing waits on this device, also when its session has ended by itself. */
  endSessionForAccountDeletion(userId: string): Promise<void> {
    return this.#changes.run(async () => {
      if (this.userId === userId) await this.#end('accountDeletion');
      await this.#parts.records.clear(userId);
    });
  }

  /** For callers that find out that the service has ended the session. The first call ends it here, the others join. */
  readonly endOrphanedSessionOnce = (): Promise<void> =>
    this.#orphanEnd.join(async () => {
      const found = this.#session.get();
      await this.#changes.run(async () => {
        // A user may have signed in while this end waited for its turn.
        if (!this.#ended && found === this.#session.get()) await this.#end('orphanedSession');
      });
    });

  async #beginLoginSession(userId: string): Promise<void> {
    const before = this.#session.get();
    this.#session.set({ ...before, signingIn: true, generation: before.generation + 1 });
    try {
      await this.#parts.forgetWebSignIn();
      if (before.userId !== null && before.userId !== userId) await within(goodbyeTime, this.#parts.sayGoodbye());
      await this.#parts.records.begin(userId);
    } catch (error) {
      this.#session.update((now) => ({ ...now, signingIn: false }));
      throw error;
    }
  }

  async #leave(): Promise<LogoutResult> {
    const goodbye = this.#parts.sayGoodbye();
    const removal = this.#parts.tokens.leaveSession();
    this.#ended = true;
    this.#session.update(({ generation }) => ({ userId: null, signingIn: false, generation: generation + 1 }));
    // A sign-in meanwhile waits until all of it is gone.
    return this.#changes.run(async () => {
      const revoked = await this.#tellGoodbye(goodbye);
      this.#parts.tokens.endLeavingSession();
      const setAside = this.#parts.records.setAside();
      const [removed, left] = await Promise.allSettled([removal, setAside, this.#parts.forgetWebSignIn()]);
      if (removed.status === 'rejected') throw removed.reason;
      return { revoked, ...(left.status === 'fulfilled' ? left.value : { unsent: [], kept: true }) };
    });
  }

  /** Runs `work` once nothing is left of the last user. A sign-in that is on its way doesn't count any more. */
  whileSignedOut(work: () => Promise<void>): Promise<void> {
    return this.#changes.run(async () => {
      if (this.signedIn) throw new StateError('Sign out before changing service');
      this.#session.update((before) => ({ ...before, generation: before.generation + 1 }));
      await work();
    });
  }

  async #end(reason: AuthorizedSessionClearReason): Promise<void> {
    const { tokens } = this.#parts;
    // The state changes in the same moment, so that no page shows the requests that fail now as its own failure. Where no
    // user was signed in, no session ends: the page of a sign-in that has failed stays, and says why.
    const removals: Promise<unknown>[] = [this.signedIn ? tokens.clearSessionTokens() : tokens.removeTokens()];
    this.#ended = true;
    this.#session.update(({ generation }) => ({ userId: null, signingIn: false, generation: generation + 1 }));
    if (reason !== 'failedLoginCommit') removals.push(this.#parts.lastLoginMethod.writeLastLoginMethod(null));
    removals.push(this.#parts.records.setAside(), this.#parts.forgetWebSignIn());
    for (const result of await Promise.allSettled(removals)) if (result.status === 'rejected') throw result.reason;
  }

  /** Whether the service knows everything, and that this session is over. */
  async #tellGoodbye(goodbye: Promise<unknown>): Promise<boolean> {
    const said = await within(goodbyeTime, goodbye);
    return (await within(logoutTime, this.#logoutOnServer())) && said;
  }

  async #logoutOnServer(): Promise<void> {
    const refreshToken = await this.#parts.tokens.readLeavingRefreshToken();
    if (!refreshToken?.trim()) return;
    await this.#parts.api.post('/api/auth/logout', { refreshToken }, anything, { noAuth: true, timeout: logoutTime });
  }
}

/** Whether it went well in that time. It is waited for no longer. */
async function within(time: number, work: Promise<unknown>): Promise<boolean> {
  const done = work.then(
    () => true,
    (error: unknown) => {
      logWarn('AuthState', `remote_logout_revoke_failed type=${errorKind(error)}`);
      return false;
    },
  );
  return Promise.race([done, new Promise<boolean>((resolve) => setTimeout(resolve, time, false))]);
}

function report(step: string): (error: unknown) => void {
  return (error) => logError('AppAuthSessionHandler', `${step} failed: ${errorKind(error)}`);
}

const passingFailures: readonly ApiFailure[] = ['connectionTimeout', 'sendTimeout', 'receiveTimeout', 'connectionError'];

/** Whether the same question may be answered later. A 401 that ended no session is one: the token couldn't be renewed for now. */
function isPassing(error: unknown): boolean {
  if (!(error instanceof ApiRequestError)) return false;
  const { kind, status } = error;
  return passingFailures.includes(kind) || (kind === 'badResponse' && (status === 401 || (status ?? 0) >= 500));
}
