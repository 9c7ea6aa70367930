import { parseJson } from '../base/json';
import { ApiError, type ApiFailure, type ApiMethod } from './api';

// `fetch` doesn't tell when it is connected: ten seconds for that and twenty for the service to think are one limit.
const answerLimit = 30_000;
const silenceLimit = 20_000;

export interface HttpRequest {
  readonly method: ApiMethod;
  readonly url: string;
  readonly headers: Headers;
  readonly body?: unknown;
  readonly timeout?: number | undefined;
  /** Any of them ends the exchange. A reason that is an `ApiError` is the error of the exchange. */
  readonly signals: readonly AbortSignal[];
}

export interface HttpAnswer {
  readonly status: number;
  readonly headers: Headers;
  readonly url: string;
  /** Read as JSON; null without a body. */
  readonly body: unknown;
}

/** Sends one request and reads the whole answer, whatever its status. Rejects with an `ApiError`. */
export async function exchange(send: typeof fetch, request: HttpRequest): Promise<HttpAnswer> {
  const limit = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const allow = (milliseconds: number, failure: ApiFailure) => {
    clearTimeout(timer);
    timer = setTimeout(() => limit.abort(new ApiError(failure)), milliseconds);
  };
  const signal = AbortSignal.any([limit.signal, ...request.signals]);
  try {
    signal.throwIfAborted();
    allow(request.timeout ?? answerLimit, 'connectionTimeout');
    const response = await send(request.url, {
      method: request.method,
      headers: request.headers,
      signal,
      // What a browser keeps of one user's answers must not reach the next one.
      cache: 'no-store',
      credentials: 'omit',
      ...bodyOf(request),
    });
    const text = await readText(response, () => allow(silenceLimit, 'receiveTimeout'));
    return { status: response.status, headers: response.headers, url: response.url, body: readBody(response, text) };
  } catch (error) {
    if (signal.aborted) throw asApiError(signal.reason);
    throw error instanceof ApiError ? error : new ApiError('connectionError', { cause: error });
  } finally {
    clearTimeout(timer);
  }
}

function bodyOf({ body, headers }: HttpRequest): { body?: BodyInit } {
  if (body === undefined) return {};
  if (body instanceof FormData) return { body };
  headers.set('Content-Type', 'application/json');
  return { body: JSON.stringify(body) };
}

async function readText(response: Response, heard: () => void): Promise<string> {
  heard();
  if (!response.body) return '';
  const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(chunk, stream) {
      heard();
      stream.enqueue(chunk);
    },
  });
  return new Response(response.body.pipeThrough(watch)).text();
}

function readBody(response: Response, text: string): unknown {
  if (text === '') return null;
  try {
    return parseJson(text);
  } catch (error) {
    if (!response.headers.get('Content-Type')?.includes('json')) return text;
    // A refusal is one even when its reasons can't be read; half an answer is none.
    if (response.ok) throw new ApiError('unknown', { status: response.status, cause: error });
    return null;
  }
}

function asApiError(reason: unknown): ApiError {
  if (reason instanceof ApiError) return reason;
  const timedOut = reason instanceof DOMException && reason.name === 'TimeoutError';
  return new ApiError(timedOut ? 'receiveTimeout' : 'cancel', { cause: reason });
}
