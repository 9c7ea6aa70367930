import {
  filledText,
  looseText,
  matching,
  object,
  oneOf,
  optional,
  readRecord,
  text,
  textIfAny,
  type Read,
  type Reader,
} from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import type { SecureStore } from '../platform/secure-store';
import { pendingWebOAuthStorageKey as key } from './sign-in-services';

/** Hosts write these records, too, and are less strict. */
const inCapitals =
  <T>(read: Reader<T>): Reader<T> =>
  (value, path) =>
    read(looseText(value).trim().toUpperCase(), path);

const readFields = object({
  provider: inCapitals(matching(/^[A-Z][A-Z0-9_]{1,31}$/, 'a provider')),
  flowId: (value, path) => filledText(looseText(value).trim(), path),
  codeVerifier: matching(/^[A-Za-z0-9._~-]{43,128}$/, 'a code verifier'),
  expiresAt: matching(/^\d{4}-\d\d-\d\dT/, 'a time'),
  purpose: inCapitals(oneOf('LOGIN', 'BIND_IDENTITY', 'REAUTHENTICATE')),
  /** What the user wanted to do when they had to prove who they are. */
  operation: textIfAny,
  /** Where to go afterwards. */
  redirect: optional(text),
  /**
   * Whose account it is about: no other user may finish it. A host that begins anything but a sign-in must name the
   * user here.
   */
  userId: optional(text),
});

/** A sign-in on another company's web page, from which the user comes back with a ticket. */
export type PendingWebOAuthFlow = Read<typeof readFields>;

type SocialWebOAuthErrorCode =
  | 'missingPendingFlow'
  | 'invalidPendingFlow'
  | 'expiredPendingFlow'
  | 'flowMismatch'
  | 'providerMismatch'
  | 'incompleteCallback'
  | 'providerRejected';

export class SocialWebOAuthException extends Error {
  readonly code: SocialWebOAuthErrorCode;

  constructor(code: SocialWebOAuthErrorCode, message: string) {
    super(message);
    this.name = 'SocialWebOAuthException';
    this.code = code;
  }
}

/** Remembers, over the way to the other page and back, what was begun. There is one flow at a time, and its ticket counts once. */
export class PendingWebOAuthFlowStore {
  readonly #store: SecureStore;
  readonly #queue = new SerialQueue();

  constructor(store: SecureStore) {
    this.#store = store;
  }

  peekPendingWebOAuthFlow(): Promise<PendingWebOAuthFlow> {
    return this.#queue.run(() => this.#read());
  }

  /** Gives the flow and removes it, so that it can be finished only once. */
  takePendingWebOAuthFlow(flowId: string): Promise<PendingWebOAuthFlow> {
    return this.#queue.run(async () => {
      const flow = await this.#read();
      if (flow.flowId !== flowId) throw new SocialWebOAuthException('flowMismatch', 'Social web OAuth flow does not match');
      await this.#store.delete(key);
      return flow;
    });
  }

  clearPendingWebOAuthFlow(): Promise<void> {
    return this.#queue.run(() => this.#store.delete(key));
  }

  async #read(): Promise<PendingWebOAuthFlow> {
    const stored = await this.#store.read(key);
    if (!stored) throw new SocialWebOAuthException('missingPendingFlow', 'Pending social web OAuth flow is missing');
    const flow = parseFlow(stored);
    if (flow && Date.now() < Date.parse(flow.expiresAt)) return flow;
    await this.#store.delete(key);
    throw flow
      ? new SocialWebOAuthException('expiredPendingFlow', 'Social web OAuth flow has expired')
      : new SocialWebOAuthException('invalidPendingFlow', 'Pending social web OAuth flow is invalid');
  }
}

function parseFlow(stored: string): PendingWebOAuthFlow | null {
  const flow = readRecord(stored, readFields);
  const valid = flow && !Number.isNaN(Date.parse(flow.expiresAt)) && (!flow.operation || flow.purpose === 'REAUTHENTICATE');
  return valid ? flow : null;
}

type ExchangeTicket<T> = (flow: PendingWebOAuthFlow, authTicket: string) => Promise<T>;

/** Checks what the user came back with against what was begun, and gives the ticket to the service once. */
export async function completeWebOAuthCallback<T>(
  store: PendingWebOAuthFlowStore,
  callback: URLSearchParams,
  exchange: ExchangeTicket<T>,
): Promise<{ readonly flow: PendingWebOAuthFlow; readonly answer: T }> {
  const parameter = (name: string) => callback.get(name)?.trim() ?? '';
  const pending = await store.peekPendingWebOAuthFlow();
  const rejection = parameter('error');
  if (rejection) throw new SocialWebOAuthException('providerRejected', rejection);
  const authTicket = parameter('auth_ticket');
  const flowId = parameter('flowId');
  if (!authTicket || !flowId) throw new SocialWebOAuthException('incompleteCallback', 'Social web OAuth callback is incomplete');
  const provider = parameter('provider').toUpperCase();
  if (provider && provider !== pending.provider) {
    throw new SocialWebOAuthException('providerMismatch', 'Social web OAuth provider does not match');
  }
  const flow = await store.takePendingWebOAuthFlow(flowId);
  return { flow, answer: await exchange(flow, authTicket) };
}
