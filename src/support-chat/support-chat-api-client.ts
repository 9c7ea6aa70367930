import { errorKind, StateError } from '../base/errors';
import { ApiRequestError, type ApiAnswer, type ApiMethod, type ApiRequestOptions } from '../foundation/api';
import { ApiCalls } from '../foundation/api-calls';
import { payloadOf } from '../foundation/api-errors';
import type { Progress } from '../foundation/fetch-with-progress';
import type { HttpRequest } from '../foundation/http-call';
import { download, exchange, openEvents } from '../foundation/http-exchange';
import { logWarn } from '../foundation/logger';
import { textsOf } from '../l10n/use-text';
import type { SupportSession, SupportSessionProvider } from './support-session';

const { currentText } = textsOf('support-chat');

interface SupportClientParts {
  readonly fetch: typeof fetch;
  readonly provider: SupportSessionProvider;
  /** Whether the operators let families talk to support. */
  readonly isSupportEntryEnabled: () => boolean;
  /** The session of the user. */
  readonly signal: AbortSignal;
}

/** Talks to the support service, which has an address, a token and rules of its own. */
export class SupportChatApiClient extends ApiCalls {
  readonly #parts: SupportClientParts;

  constructor(parts: SupportClientParts) {
    super();
    this.#parts = parts;
  }

  request(method: ApiMethod, path: string, { query, ...options }: ApiRequestOptions = {}): Promise<ApiAnswer> {
    const given = Object.entries(query ?? {}).filter(([, value]) => value !== undefined && value !== null);
    const asked = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString();
    // The service expects it of requests without a body, too.
    const headers = { 'Content-Type': 'application/json', ...options.headers };
    return this.#withSupportTokenRetry(path + (asked && `?${asked}`), { ...options, headers, method }, (request) =>
      this.#exchange(request),
    );
  }

  /** Sends a file, and tells how much of it is on its way. */
  upload(path: string, body: FormData, onSent: Progress, signal: AbortSignal): Promise<unknown> {
    return this.#withSupportTokenRetry(path, { method: 'POST', body, onSent, signal }, async (request) => {
      const { data } = await this.#exchange(request);
      return data;
    });
  }

  download(path: string): Promise<Blob> {
    return this.#withSupportTokenRetry(path, { method: 'GET' }, (request) => download(this.#parts.fetch, request));
  }

  /** Fetches what lies at a signed address. The host that keeps it must not learn the token. */
  downloadSigned(url: string): Promise<Blob> {
    const { fetch, signal } = this.#parts;
    return download(fetch, { method: 'GET', url, headers: new Headers(), signals: [signal] });
  }

  /** The events of the conversation; fails when none comes for `silence` milliseconds. Null when the service has no stream. */
  async events(silence: number, signal: AbortSignal): Promise<AsyncIterable<string> | null> {
    this.#checkEnabled();
    const { features } = await this.#parts.provider.obtainSupportSession();
    if (!features.sse) return null;
    const headers = { Accept: 'text/event-stream', 'Cache-Control': 'no-cache' };
    return this.#withSupportTokenRetry('/events', { method: 'GET', headers, signal }, (request) =>
      openEvents(this.#parts.fetch, request, silence),
    );
  }

  /** Runs `attempt`, and once more with a new token when the service refuses the first. */
  async #withSupportTokenRetry<T>(
    path: string,
    {
      headers,
      signal,
      ...request
    }: Omit<HttpRequest, 'url' | 'headers' | 'signals'> & Pick<ApiRequestOptions, 'headers' | 'signal'>,
    attempt: (request: HttpRequest) => Promise<T>,
  ): Promise<T> {
    const { provider, signal: session } = this.#parts;
    const run = async ({ accessToken, baseUrl }: SupportSession) => {
      this.#checkEnabled();
      const result = await attempt({
        ...request,
        url: baseUrl + path,
        headers: new Headers({ ...headers, Authorization: `Bearer ${accessToken}` }),
        signals: signal ? [session, signal] : [session],
      });
      this.#checkEnabled();
      return result;
    };
    this.#checkEnabled();
    const support = await provider.obtainSupportSession();
    try {
      return await run(support);
    } catch (error) {
      if (!(error instanceof ApiRequestError) || error.status !== 401) throw error;
      const renewed = await provider.renewSupportSession(support).catch((failure: unknown) => {
        logWarn('SupportChatApiClient', `refresh support token failed type=${errorKind(failure)}`);
        return null;
      });
      if (!renewed) throw error;
      return run(renewed);
    }
  }

  async #exchange(request: HttpRequest): Promise<ApiAnswer> {
    const { status, headers, url, body } = await exchange(this.#parts.fetch, request);
    if (status < 200 || status > 299)
      throw new ApiRequestError('badResponse', { status, body, message: `${request.method}: ${status}` });
    return { status, headers, url, data: payloadOf(body) };
  }

  #checkEnabled(): void {
    if (!this.#parts.isSupportEntryEnabled()) throw new StateError(currentText().supportChat.notEnabled);
  }
}
