import type { Reader } from '../base/json';
import type { Api, ApiOptions } from './api';

export interface TestRequest {
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly path: string;
  readonly body: unknown;
  readonly options: ApiOptions;
}

/** A service in a function, for tests of what talks to one. It gives the answer's data or throws an `ApiError`. */
export function testApi(answer: (request: TestRequest) => unknown): Api & { readonly requests: readonly TestRequest[] } {
  const requests: TestRequest[] = [];
  const ask = async <T>(request: TestRequest, read: Reader<T>): Promise<T> => {
    requests.push(request);
    return read(await answer(request));
  };
  return {
    requests,
    get: (path, read, options = {}) => ask({ method: 'GET', path, body: undefined, options }, read),
    post: (path, body, read, options = {}) => ask({ method: 'POST', path, body, options }, read),
    put: (path, body, read, options = {}) => ask({ method: 'PUT', path, body, options }, read),
    delete: (path, body, read, options = {}) => ask({ method: 'DELETE', path, body, options }, read),
  };
}
