import type { Context } from 'hono';

/** How often something is sent on every stream. A proxy would close a stream that is silent for longer. */
const heartbeat = 20_000;

/**
 * A stream of events that stays open until its listener leaves. `subscribe` gets the function that sends one, and
 * returns the one that ends it.
 */
export function eventStream(c: Context, subscribe: (send: (event: object) => void) => () => void): Response {
  let end = (): void => undefined;
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const send = (event: object) => stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`));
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
