import type { Context } from 'hono';

/** How often something is sent on every stream. A proxy would close a stream that is silent for longer. */
const heartbeat = 20_000;

type Send = (...events: readonly object[]) => void;

/**
 * A stream of events that stays open until its listener leaves, or may not listen any more. `subscribe` gets the function
 * that sends some, and returns the one that ends it.
 */
export function eventStream(c: Context, subscribe: (send: Send) => () => void, mayListen = (): boolean => true): Response {
  let end = (): void => undefined;
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const send: Send = (...events) => {
        if (mayListen())
          return events.forEach((event) => stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`)));
        end();
        stream.close();
      };
      const timer = setInterval(send, heartbeat, { type: 'HEARTBEAT' });
      const unsubscribe = subscribe(send);
      end = () => {
        clearInterval(timer);
        unsubscribe();
      };
      send({ type: 'CONNECTED' });
    },
    cancel: () => end(),
  });
  return c.body(body, 200, {
    'Content-Type': 'text/event-stream',
    // Proxies must pass each event on at once.
    'Cache-Control': 'no-cache, no-transform',
    'X-Accel-Buffering': 'no',
  });
}
