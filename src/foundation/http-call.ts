import { writeJson } from '../base/json';
import { isTimeout } from '../base/timing';
import { ApiRequestError, type ApiFailure, type ApiMethod } from './api';
import { fetchWithProgress, type Progress } from './fetch-with-progress';

// `fetch` doesn't tell when it is connected: ten seconds for that and twenty for the service to think are one limit.
const answerStartMs = 30_000;
const silenceLimit = 20_000;

export interface HttpRequest {
  readonly method: ApiMethod;
  readonly url: string;
  readonly headers: Headers;
  /** Sent as JSON; form data as it is. */
  readonly body?: unknown;
  /** Milliseconds until the answer must begin. While the body is being sent, they start over with every piece. */
  readonly timeout?: number | undefined;
  /** Called with how much of the body has been sent. */
  readonly onSent?: Progress | undefined;
  /** Any of them ends the call. A reason that is an `ApiRequestError` is the error of the call. */
  readonly signals: readonly AbortSignal[];
}

/** One request on its way, and how long it is waited for. The code that makes a call ends it. */
export class HttpCall {
  readonly #request: HttpRequest;
  readonly #end = new AbortController();
  readonly #signal: AbortSignal;
  #silence: ReturnType<typeof setTimeout> | undefined;
  #whole: ReturnType<typeof setTimeout> | undefined;

  constructor(request: HttpRequest) {
    this.#request = request;
    this.#signal = AbortSignal.any([this.#end.signal, ...request.signals]);
  }

  /** Resolves when the answer begins. */
  async open(send: typeof fetch): Promise<Response> {
    const { method, url, headers, timeout = answerStartMs, onSent } = this.#request;
    this.#signal.throwIfAborted();
    this.#allowSilence(timeout, 'connectionTimeout');
    const sendBody = onSent
      ? fetchWithProgress((sent, total) => {
          this.#allowSilence(timeout, 'sendTimeout');
          onSent(sent, total);
        })
      : send;
    return sendBody(url, {
      method,
      headers,
      signal: this.#signal,
      // What the browser caches of one user's answers must not reach the next one. It caches no other answers, and `no-store`
      // would make it ask before each of those requests whether the app may call the service.
      cache: method === 'GET' ? 'no-store' : 'default',
      credentials: 'omit',
      // Browsers would ask the new address a question in place of what was to be sent, and the answer would judge nothing.
      redirect: method === 'GET' ? 'follow' : 'error',
      ...bodyOf(this.#request),
    });
  }

  /** The body, piece by piece as it comes. */
  async *read(response: Response, silence = silenceLimit): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    clearTimeout(this.#silence);
    const reader = response.body?.getReader();
    if (!reader) return;
    this.#signal.addEventListener('abort', () => void reader.cancel().catch(() => undefined));
    for (;;) {
      this.#allowSilence(silence, 'receiveTimeout');
      const { done, value } = await reader.read();
      clearTimeout(this.#silence);
      this.#signal.throwIfAborted();
      if (done) return;
      yield value;
    }
  }

  /** For an answer that comes in small pieces without end: it is never silent, but must not last for ever. */
  finishWithin(milliseconds: number): void {
    this.#whole = this.#after(milliseconds, 'receiveTimeout');
  }

  /** What went wrong, in the terms of the caller that sent the request. */
  failureOf(error: unknown): ApiRequestError {
    if (this.#signal.aborted) return asApiError(this.#signal.reason);
    return error instanceof ApiRequestError ? error : new ApiRequestError('connectionError', { cause: error });
  }

  /** Also closes the connection of an answer that isn't read to its end. */
  end(): void {
    clearTimeout(this.#silence);
    clearTimeout(this.#whole);
    this.#end.abort();
  }

  #allowSilence(milliseconds: number, failure: ApiFailure): void {
    clearTimeout(this.#silence);
    this.#silence = this.#after(milliseconds, failure);
  }

  #after(milliseconds: number, failure: ApiFailure): ReturnType<typeof setTimeout> {
    return setTimeout(() => this.#end.abort(new ApiRequestError(failure)), milliseconds);
  }
}

function bodyOf({ body, headers }: HttpRequest): { body?: BodyInit } {
  if (body === undefined) return {};
  if (body instanceof FormData) return { body };
  headers.set('Content-Type', 'application/json');
  return { body: writeJson(body) };
}

function asApiError(reason: unknown): ApiRequestError {
  if (reason instanceof ApiRequestError) return reason;
  return new ApiRequestError(isTimeout(reason) ? 'receiveTimeout' : 'cancel', { cause: reason });
}
