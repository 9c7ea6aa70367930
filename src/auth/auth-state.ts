import { errorKind, StateError } from '../base/errors';
import { anyObject, anything, orFail } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { ApiError, type Api, type ApiFailure } from '../foundation/api';
import type { ApiSession } from '../foundation/api-session';
import { logError, logWarn } from '../foundation/logger';
import type { SessionTokenStore } from '../foundation/session-tokens';
import { parseAuthUserId, readAuthResult, type AuthResult } from './auth-result';
import type { AppAuthLoginMethod, LastLoginMethodStore } from './last-login-method';

export interface AuthSession {
  /** Null while nobody is signed in. */
  readonly userId: string | null;
  /** A sign-in is on its way: until it is done, nothing new may start for the user before. */
  readonly signingIn: boolean;
  /** Grows with every begin and end, so that the same user signing in again is told from the first time. */
  readonly generation: number;
}

export type AuthorizedSessionClearReason = 'logout' | 'accountDeletion' | 'failedLoginCommit' | 'orphanedSession';

/** `localOnly`: the service may not have heard of it. */
export type LogoutResult = 'revoked' | 'localOnly';

export interface AuthStateParts {
  readonly api: Api;
  readonly apiSession: Pick<ApiSession, 'prepareTokens'>;
  readonly tokens: SessionTokenStore;
  readonly lastLoginMethod: LastLoginMethodStore;
  /** Removes everything on this device that belongs to the user. */
  readonly clearUserData: () => Promise<void>;
  /** Takes the learner's numbers off the home screen; false when the service couldn't be told. */
  readonly revokeWidgetGrant: () => Promise<boolean>;
  readonly recordAppOpen: () => Promise<void>;
}

/** Who is signed in, how that begins and how it ends. */
export class AuthState {
  readonly #parts: AuthStateParts;
  readonly #session = new Store<AuthSession>({ userId: null, signingIn: false, generation: 0 });
  /** One begin or end at a time: a sign-in that comes while a session ends waits until that one's data is gone. */
  readonly #changes = new SerialQueue();
  readonly #orphanEnd = new SingleFlight<void>();
  #ended = false;
  #userDataLeft = false;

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

  /** Names this stay of this user, for comparing only: it says nothing after the next start. */
  get sessionScopeKey(): string {
    const { userId, generation } = this.#session.get();
    return `${userId ?? 'anonymous'}:${generation}`;
  }

  /** The same while somebody is signed in for certain, else null. */
  get currentSessionScopeKey(): string | null {
    return this.signedIn && !this.#session.get().signingIn ? this.sessionScopeKey : null;
  }

  isSameSessionScope(key: string | null): boolean {
    return key !== null && key === this.currentSessionScopeKey;
  }

  /**
   * Finds out at the start who is signed in. Fails while the service can't tell, and can be tried again.
   * `found` is called as soon as there is a session to ask for, before anybody knows whose it is.
   */
  async restoreSession(found?: () => void): Promise<void> {
    const { api, apiSession, tokens, recordAppOpen } = this.#parts;
    const { session } = tokens;
    try {
      if (!(await apiSession.prepareTokens())) return;
      found?.();
      const userId = parseAuthUserId(await api.get('/api/user/profile', orFail(anyObject, '个人资料响应格式异常')));
      this.#ended = false;
      this.#session.update((before) => ({ ...before, userId }));
      void recordAppOpen();
    } catch (error) {
      // What can't be removed now is removed before the next sign-in; it must not keep the app from starting.
      if (session.aborted) await this.endOrphanedSessionOnce().catch(report('session cleanup'));
      else throw isPassing(error) ? new StateError('暂时无法确认登录状态，请检查网络后重试', { cause: error }) : error;
    }
  }

  /** Turns the service's answer to any kind of sign-in into a session. When a step fails, nobody is signed in. */
  completeSignIn(answer: unknown, method?: AppAuthLoginMethod): Promise<AuthResult> {
    return this.#changes.run(async () => {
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
      this.#session.update(({ generation }) => ({ userId: result.userId, signingIn: false, generation: generation + 1 }));
      void recordAppOpen();
      if (method) await lastLoginMethod.writeLastLoginMethod(method).catch(report('last login method persistence'));
      return result;
    });
  }

  /** Takes over the tokens that the service issues anew when the signed-in user proves who they are. */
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

  /** Signs out on this device in any case, and at the service when it can be reached. */
  async logout(): Promise<LogoutResult> {
    const revoked = await this.#parts.revokeWidgetGrant();
    const told = await this.#logoutOnServer().then(
      () => true,
      (error: unknown) => {
        logWarn('AuthState', `remote_logout_revoke_failed type=${errorKind(error)}`);
        return false;
      },
    );
    await this.endSession('logout');
    return revoked && told ? 'revoked' : 'localOnly';
  }

  endSession(reason: AuthorizedSessionClearReason): Promise<void> {
    return this.#changes.run(() => this.#end(reason));
  }

  /** For whoever finds that the service knows the session no more: the first call ends it, the others join. */
  readonly endOrphanedSessionOnce = (): Promise<void> =>
    this.#orphanEnd.join(async () => {
      const found = this.#session.get();
      await this.#changes.run(async () => {
        // Somebody may have signed in while this end waited for its turn.
        if (!this.#ended && found === this.#session.get()) await this.#end('orphanedSession');
      });
    });

  async #beginLoginSession(userId: string): Promise<void> {
    const before = this.#session.get();
    this.#session.set({ ...before, signingIn: true, generation: before.generation + 1 });
    const another = before.userId !== null && before.userId !== userId;
    try {
      if (another) await this.#parts.revokeWidgetGrant();
      if (another || this.#userDataLeft) await this.#clearUserData();
    } catch (error) {
      this.#session.update((now) => ({ ...now, signingIn: false }));
      throw error;
    }
  }

  async #end(reason: AuthorizedSessionClearReason): Promise<void> {
    // The state changes in the same moment, so that no page shows the requests that fail now as its own failure.
    const removals = [this.#parts.tokens.clearSessionTokens()];
    this.#ended = true;
    this.#session.update(({ generation }) => ({ userId: null, signingIn: false, generation: generation + 1 }));
    if (reason === 'accountDeletion' || reason === 'orphanedSession') {
      removals.push(this.#parts.lastLoginMethod.writeLastLoginMethod(null));
    }
    const results = await Promise.allSettled(removals);
    await this.#clearUserData();
    for (const result of results) if (result.status === 'rejected') throw result.reason;
  }

  async #clearUserData(): Promise<void> {
    this.#userDataLeft = true;
    await this.#parts.clearUserData();
    this.#userDataLeft = false;
  }

  async #logoutOnServer(): Promise<void> {
    const refreshToken = await this.#parts.tokens.readRefreshToken();
    if (!refreshToken?.trim()) return;
    await this.#parts.api.post('/api/auth/logout', { refreshToken }, anything, { noAuth: true, timeout: 10_000 });
  }
}

function report(step: string): (error: unknown) => void {
  return (error) => logError('AppAuthSessionHandler', `${step} failed: ${errorKind(error)}`);
}

const passingFailures: readonly ApiFailure[] = ['connectionTimeout', 'sendTimeout', 'receiveTimeout', 'connectionError'];

/** Whether the same question may be answered later. A 401 that ended no session is one: the token couldn't be renewed for now. */
function isPassing(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  const { kind, status } = error;
  return passingFailures.includes(kind) || (kind === 'badResponse' && (status === 401 || (status ?? 0) >= 500));
}
