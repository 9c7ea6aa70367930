import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer } from '../server/answers';
import { anyObject, bodyOf, instant, list, object, oneOf, text, textLike } from '../server/checks';

const device = object({ did: textLike(/^[\w.:-]{1,128}$/), tz: text });

const failures = object({
  schemaVersion: oneOf(1),
  context: anyObject,
  events: list(object({ ts: instant, scene: text, action: text, level: text }), { atLeast: 1, atMost: 20 }),
});

/** What the app tells about itself: that it was opened, and what went wrong on a device. */
export function clientEvents({ sessions: { signedIn } }: Backend): Hono {
  return new Hono()
    .post('/api/biz-events/app-open', signedIn, (c) => {
      checkDevice(c);
      return answer(c, null);
    })
    .post('/api/v1/logging/events', async (c) => {
      checkDevice(c);
      const { events } = await bodyOf(c, failures);
      for (const event of events) console.warn(`The app reports: ${JSON.stringify(event)}`);
      return answer(c, null);
    });
}

/** The app names its device in a header of Base64 JSON. */
function checkDevice(c: Context): void {
  const header = text(c.req.header('x-client-info'), 'X-Client-Info');
  let described: unknown;
  try {
    described = JSON.parse(Buffer.from(header, 'base64').toString());
  } catch {
    described = undefined;
  }
  device(described, 'X-Client-Info');
}
