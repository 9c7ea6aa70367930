import type { Reader } from '../base/json';

/**
 * How every room talks to the service. The answer is unwrapped, read and typed in one line:
 *
 *     const books = await api.get('/api/v1/learning/books', list(parseLearningBookSummary));
 *
 * A failed request rejects with an `ApiRequestError`, data of the wrong shape with a `FormatError`.
 */
export interface Api {
  get<T>(path: string, read: Reader<T>, options?: ApiOptions): Promise<T>;
  post<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T>;
  put<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T>;
  delete<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T>;
}

export interface ApiOptions {
  /** Values that are undefined or null are left out. */
  readonly query?: Readonly<Record<string, string | number | boolean | null | undefined>>;
  readonly headers?: Readonly<Record<string, string>>;
  /** Sends the request without a token: for sign-in, and for what users may read without it. */
  readonly noAuth?: boolean;
  readonly signal?: AbortSignal;
  /** Milliseconds until the answer must begin, in place of the usual 30 seconds. */
  readonly timeout?: number;
  /** A failure opens no message: nobody waits for the answer, or the place where it would stand says why it is missing. */
  readonly unasked?: boolean;
}

/** For the few callers that need more of an answer than its data. */
export interface ApiRequests {
  /** Rejects like the short forms. 304 counts as an answer, because a caller that sends `If-None-Match` expects it. */
  request(method: ApiMethod, path: string, options?: ApiRequestOptions): Promise<ApiAnswer>;
}

export type ApiMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

export interface ApiRequestOptions extends ApiOptions {
  /** Sent as JSON; form data as it is. */
  readonly body?: unknown;
  /** The session in which to send; by default the one that goes on now. */
  readonly session?: AbortSignal;
}

export interface ApiAnswer {
  readonly status: number;
  readonly headers: Headers;
  /** Where the answer came from in the end, after redirects. */
  readonly url: string;
  readonly data: unknown;
}

export type ApiFailure =
  | 'connectionTimeout'
  | 'sendTimeout'
  | 'receiveTimeout'
  | 'badCertificate'
  | 'badResponse'
  | 'cancel'
  | 'connectionError'
  | 'unknown';

interface ApiErrorDetails {
  /** The HTTP status, or the code of the envelope in an answer that only looked like a success. */
  readonly status?: number | undefined;
  /** The answer's body as it came. */
  readonly body?: unknown;
  readonly message?: string | undefined;
  readonly cause?: unknown;
}

export class ApiRequestError extends Error {
  readonly kind: ApiFailure;
  readonly status: number | null;
  readonly body: unknown;

  constructor(kind: ApiFailure, details: ApiErrorDetails = {}) {
    super(details.message ?? kind, { cause: details.cause });
    this.name = 'ApiRequestError';
    this.kind = kind;
    this.status = details.status ?? null;
    this.body = details.body;
  }
}
