import { parseJson } from '../base/json';
import { ApiRequestError } from './api';
import { isGatewayPage } from './api-errors';
import type { Progress } from './fetch-with-progress';
import { HttpCall, type HttpRequest } from './http-call';

// A long list on a slow phone takes half of this, and so does a large file.
const wholeAnswerMs = 120_000;
const fileLimit = 900_000;

export interface HttpAnswer {
  readonly status: number;
  readonly headers: Headers;
  readonly url: string;
  /** Read as JSON; null without a body. */
  readonly body: unknown;
}

/** Sends one request and reads the whole answer, whatever its status. Rejects with an `ApiRequestError`. */
export async function exchange(send: typeof fetch, request: HttpRequest, limit = wholeAnswerMs): Promise<HttpAnswer> {
  const call = new HttpCall(request);
  try {
    return await readAnswer(call, await call.open(send), limit);
  } catch (error) {
    throw call.failureOf(error);
  } finally {
    call.end();
  }
}

/** Fetches a file. Rejects with an `ApiRequestError`, also for every status that isn't a success. */
export async function download(send: typeof fetch, request: HttpRequest, onReceived?: Progress): Promise<Blob> {
  const call = new HttpCall(request);
  try {
    const response = await openAccepted(call, send);
    const total = Number(response.headers.get('Content-Length'));
    const pieces: Uint8Array<ArrayBuffer>[] = [];
    let received = 0;
    call.finishWithin(fileLimit);
    for await (const piece of call.read(response)) {
      pieces.push(piece);
      received += piece.length;
      // The length may be unknown, or that of the packed file.
      onReceived?.(received, Math.max(received, total));
    }
    return new Blob(pieces, { type: response.headers.get('Content-Type') ?? '' });
  } catch (error) {
    throw call.failureOf(error);
  } finally {
    call.end();
  }
}

/**
 * Opens a stream of events, and resolves once the service has accepted it. Then comes the text of one event after the
 * other, until the service ends the stream. Leaving the loop closes it:
 *
 *     for await (const event of await openEvents(fetch, request, 60_000)) show(event);
 *
 * Both parts fail with an `ApiRequestError`: the loop when the connection breaks, or nothing comes for `silence` milliseconds.
 */
export async function openEvents(send: typeof fetch, request: HttpRequest, silence: number): Promise<AsyncIterable<string>> {
  const call = new HttpCall(request);
  try {
    return eventsOf(call, await openAccepted(call, send), silence);
  } catch (error) {
    const failure = call.failureOf(error);
    call.end();
    throw failure;
  }
}

async function* eventsOf(call: HttpCall, response: Response, silence: number): AsyncGenerator<string> {
  try {
    const decoder = new TextDecoder('utf-8', { fatal: true });
    let begun = '';
    for await (const piece of call.read(response, silence)) {
      const events = (begun + decoder.decode(piece, { stream: true })).split('\n\n');
      begun = events.pop() ?? '';
      yield* events;
    }
  } catch (error) {
    throw call.failureOf(error);
  } finally {
    call.end();
  }
}

async function openAccepted(call: HttpCall, send: typeof fetch): Promise<Response> {
  const response = await call.open(send);
  if (response.ok) return response;
  const { status, body } = await readAnswer(call, response, wholeAnswerMs);
  throw new ApiRequestError('badResponse', { status, body, message: `${status} ${response.statusText}` });
}

async function readAnswer(call: HttpCall, response: Response, limit: number): Promise<HttpAnswer> {
  const decoder = new TextDecoder();
  let text = '';
  call.finishWithin(limit);
  for await (const piece of call.read(response)) text += decoder.decode(piece, { stream: true });
  text += decoder.decode();
  return { status: response.status, headers: response.headers, url: response.url, body: readBody(response, text) };
}

function readBody(response: Response, text: string): unknown {
  if (text === '') return null;
  try {
    return parseJson(text);
  } catch (error) {
    // The answer was cut off, or it is the login page that a hotel's network shows in place of every answer. With a 401, such
    // a page would end the user's session.
    if (response.ok || (response.status === 401 && isGatewayPage(text)))
      throw new ApiRequestError('unknown', { status: response.status, cause: error });
    // A refusal stays a refusal, also when its reasons can't be read.
    return response.headers.get('Content-Type')?.includes('json') ? null : text;
  }
}
