/*
 * Checks how whole answers, downloads and event streams are read, mostly on a fake clock. `slowly`
 * builds a response whose body gives one piece per pause and notes when it is cancelled, so a test
 * can move the clock up to a limit and then look at both the kind of failure and the state of the
 * connection. The redirect test goes back to real timers, because it sends real requests to a
 * local server.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HttpRequest } from './http-call';
import { download, exchange, openEvents } from './http-exchange';

const request: HttpRequest = { method: 'GET', url: 'https://files.test/a', headers: new Headers(), signals: [] };

/** Sends each piece after so many milliseconds, and tells when the connection was closed. */
function slowly(pieces: Iterable<string>, pause: number) {
  const connection = { closed: false };
  const rest = pieces[Symbol.iterator]();
  // With a high-water mark of 0 nothing is read ahead: a pause begins only when the reader asks
  // for a piece.
  const body = new ReadableStream<Uint8Array>(
    {
      async pull(stream) {
        await new Promise((resolve) => setTimeout(resolve, pause));
        const { done, value } = rest.next();
        // The reader may have cancelled during the pause, and a cancelled stream throws on
        // `enqueue` and `close`.
        if (connection.closed) return;
        if (done) stream.close();
        else stream.enqueue(new TextEncoder().encode(value));
      },
      cancel: () => void (connection.closed = true),
    },
    { highWaterMark: 0 },
  );
  return { connection, send: async () => new Response(body) };
}

function* endlessly(piece: string) {
  for (;;) yield piece;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an answer that comes in small pieces without end is given up, and its connection closed', async () => {
  // By 119 s seven pieces have come, the last at 7 × 15 = 105 s. None of them puts off the limit
  // of 120 s, which `exchange` uses when it is given no other.
  const { connection, send } = slowly(endlessly(' '), 15_000);
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it.
  const failure = expect(exchange(send, request)).rejects.toMatchObject({ kind: 'receiveTimeout' });
  await vi.advanceTimersByTimeAsync(119_000);
  expect(connection.closed).toBe(false);
  await vi.advanceTimersByTimeAsync(1_000);
  await failure;
  expect(connection.closed).toBe(true);
});

test('what is sent follows no redirect: as a question it would be refused, and lost', async () => {
  vi.useRealTimers();
  // `/new` answers with HTTP status 200 although its JSON says 404, so the GET below is judged by
  // its status alone.
  const server = createServer(({ url }, answer) => {
    if (url === '/old') answer.writeHead(302, { Location: '/new' }).end();
    else answer.end(JSON.stringify({ code: 404, message: 'Not found', data: null }));
  });
  // Port 0 lets the system pick a free one, which is read back from `address()`.
  await new Promise<void>((ready) => void server.listen(0, '127.0.0.1', ready));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/old`;
  const send = (method: 'GET' | 'POST') => exchange(fetch, { ...request, method, url });
  // By default `fetch` repeats a POST as a GET without its body after a 302, so the redirect has
  // to fail here instead.
  await expect(send('POST')).rejects.toMatchObject({ kind: 'connectionError' });
  expect(await send('GET')).toMatchObject({ status: 200 });
  server.close();
});

test('a download reports its progress and can be cancelled', async () => {
  const file = slowly(['ab', 'cd', 'e'], 1_000);
  const seen: number[] = [];
  const whole = download(file.send, request, (received) => seen.push(received));
  await vi.runAllTimersAsync();
  expect(await (await whole).text()).toBe('abcde');
  // These are running totals, not sizes of pieces: 2, 2 + 2, 4 + 1.
  expect(seen).toEqual([2, 4, 5]);

  const { connection, send } = slowly(endlessly('a'), 1_000);
  const user = new AbortController();
  const failure = expect(download(send, { ...request, signals: [user.signal] })).rejects.toMatchObject({ kind: 'cancel' });
  // 5.5 s lies between the fifth piece and the sixth, so the abort meets a read that is still
  // waiting.
  await vi.advanceTimersByTimeAsync(5_500);
  user.abort();
  await failure;
  expect(connection.closed).toBe(true);
});

test('a refused file or stream says why', async () => {
  // Each call gets a new `Response`, since a body can be read only once. Its type is plain text,
  // so `readBody` hands on the unparsable text; with a JSON type the body would be null.
  const send = async () => new Response('signature', { status: 403, statusText: 'Expired' });
  const refusal = { kind: 'badResponse', status: 403, body: 'signature', message: '403 Expired' };
  await expect(download(send, request)).rejects.toMatchObject(refusal);
  await expect(openEvents(send, request, 1_000)).rejects.toMatchObject(refusal);
});

/** All events that come, and how the stream ends. */
async function listen(events: AsyncIterable<string>, leaveAfter = Infinity) {
  const heard: string[] = [];
  try {
    // `push` returns the new length, which serves as the count. Returning from the loop also ends
    // the generator, whose `finally` ends the call.
    for await (const event of events) if (heard.push(event) >= leaveAfter) return { heard, end: 'left' };
    return { heard, end: 'closed' };
  } catch (error) {
    return { heard, end: (error as { readonly kind: string }).kind };
  }
}

test('events arrive whole, however their stream is cut, and each gives the next one time', async () => {
  // The first event is complete only with the second piece, which also brings `data: 2` and the
  // start of the third. `data: half` never gets its blank line and is dropped. The stream lasts
  // 200 s in all, but no pause exceeds the 60 s of silence allowed.
  const { send } = slowly(['data: 1\n', '\ndata: 2\n\ndata', ': 3\n\n', 'data: half'], 40_000);
  const heard = listen(await openEvents(send, request, 60_000));
  await vi.runAllTimersAsync();
  expect(await heard).toEqual({ heard: ['data: 1', 'data: 2', 'data: 3'], end: 'closed' });
});

test('a stream of events ends when it falls silent, and when the caller stops reading it', async () => {
  const silent = slowly(['data: 1\n\n', 'data: 2\n\n'], 61_000);
  const heard = listen(await openEvents(silent.send, request, 60_000));
  await vi.runAllTimersAsync();
  expect(await heard).toEqual({ heard: [], end: 'receiveTimeout' });
  expect(silent.connection.closed).toBe(true);

  const left = slowly(endlessly('data: 1\n\n'), 1_000);
  const one = listen(await openEvents(left.send, request, 60_000), 1);
  // This returns only because the listener leaves after one event; the stream itself would set
  // timers for ever.
  await vi.runAllTimersAsync();
  expect((await one).end).toBe('left');
  expect(left.connection.closed).toBe(true);
});
