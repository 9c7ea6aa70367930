import type { Reader } from '../base/json';
import type { Api, ApiAnswer, ApiMethod, ApiOptions, ApiRequestOptions, ApiRequests } from './api';

/** Adds the short forms to any class that can send a request. */
export abstract class ApiCalls implements Api, ApiRequests {
  abstract request(method: ApiMethod, path: string, options?: ApiRequestOptions): Promise<ApiAnswer>;

  async get<T>(path: string, read: Reader<T>, options?: ApiOptions): Promise<T> {
    return read((await this.request('GET', path, options)).data);
  }

  async post<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T> {
    return read((await this.request('POST', path, { ...options, body })).data);
  }

  async put<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T> {
    return read((await this.request('PUT', path, { ...options, body })).data);
  }

  async delete<T>(path: string, body: unknown, read: Reader<T>, options?: ApiOptions): Promise<T> {
    return read((await this.request('DELETE', path, { ...options, body })).data);
  }
}

/** Sends within one user's session. Once that is over it sends nothing any more, not even without a token. */
export class SessionApi extends ApiCalls {
  readonly #client: ApiRequests;
  readonly #session: AbortSignal;

  constructor(client: ApiRequests, session: AbortSignal) {
    super();
    this.#client = client;
    this.#session = session;
  }

  async request(method: ApiMethod, path: string, options?: ApiRequestOptions): Promise<ApiAnswer> {
    this.#session.throwIfAborted();
    return this.#client.request(method, path, { ...options, session: this.#session });
  }
}
