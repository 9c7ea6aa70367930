import { setTimeout as sleep } from 'node:timers/promises';
import { type Context, Hono, type MiddlewareHandler } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { Backend } from './backend';
import { answer, notFound, type RequestOrigin } from './server/answers';
import { bodyOf, type Check, count, flag, id, object, orNull, text } from './server/checks';

/** What goes wrong with the next answers whose path fits. */
interface Fault {
  /** `*` stands for anything. */
  readonly path: string;
  /** Without it any method but `OPTIONS`, which browsers send by themselves. */
  readonly method: string | null;
  /** How many answers; all until the faults are cleared when it is missing. */
  readonly times: number | null;
  readonly delay: number | null;
  readonly status: number | null;
  readonly body: unknown;
  readonly malformed: boolean | null;
  /** The connection breaks. */
  readonly dropped: boolean | null;
  /** The token of the request counts as expired from now on. */
  readonly expireToken: boolean | null;
  /** The request is carried out all the same, only its answer goes wrong. */
  readonly carriedOut: boolean | null;
}

const fault: Check<Fault> = object({
  path: text,
  method: orNull(text),
  times: orNull(id),
  delay: orNull(count),
  status: orNull(id),
  body: (value) => value,
  malformed: orNull(flag),
  dropped: orNull(flag),
  expireToken: orNull(flag),
  carriedOut: orNull(flag),
});

const lifetimes = object({ accessToken: orNull(id), media: orNull(id) });

interface Pending {
  readonly fault: Fault;
  readonly pattern: RegExp;
  left: number;
}

/** Lets tests decide what goes wrong and when. Only there when the service was started for that. */
export function faults({ sessions, smsCodes, mediaSigner }: Backend): {
  readonly routes: Hono;
  readonly apply: MiddlewareHandler;
} {
  let pending: Pending[] = [];

  const routes = new Hono()
    .post('/__test/faults', async (c) => {
      const asked = await bodyOf(c, fault);
      const pattern = new RegExp(
        `^${asked.path
          .split('*')
          .map((part) => part.replaceAll(/[^\w/]/g, String.raw`\$&`))
          .join('.*')}$`,
      );
      pending.push({ fault: asked, pattern, left: asked.times ?? Number.POSITIVE_INFINITY });
      return answer(c, null);
    })
    .delete('/__test/faults', (c) => {
      pending = [];
      return answer(c, null);
    })
    .get('/__test/sms/:phone', (c) => {
      const code = smsCodes.lastFor(c.req.param('phone'));
      if (code === undefined) throw notFound();
      return answer(c, { code });
    })
    .post('/__test/lifetimes', async (c) => {
      const seconds = await bodyOf(c, lifetimes);
      sessions.accessTokenLifetime = seconds.accessToken ?? sessions.accessTokenLifetime;
      mediaSigner.lifetime = seconds.media ?? mediaSigner.lifetime;
      return answer(c, null);
    });

  const apply: MiddlewareHandler = async (c, next) => {
    const { method, path } = c.req;
    const hit = pending.find(
      ({ fault, pattern, left }) =>
        left > 0 && pattern.test(path) && (fault.method === null ? method !== 'OPTIONS' : fault.method === method),
    );
    if (!hit) return await next();
    hit.left -= 1;
    const { delay, expireToken, carriedOut } = hit.fault;
    if (delay !== null) await sleep(delay);
    if (expireToken) sessions.expire(c.req.header('authorization') ?? '');
    const spoiled = spoil(c, hit.fault);
    if (!spoiled || carriedOut) await next();
    if (!spoiled) return;
    // What takes the place of an answer inherits its headers.
    c.res.headers.delete('Content-Length');
    c.res = spoiled;
  };
  return { routes, apply };
}

function spoil(c: Context, { status, body, malformed, dropped }: Fault): Response | undefined {
  if (dropped) return new Response(brokenStream(c), { headers: { 'Transfer-Encoding': 'chunked' } });
  if (malformed) return c.body('{"code":200,"message":"OK","data":{"', 200, { 'Content-Type': 'application/json' });
  if (status === null) return undefined;
  return c.json(
    body ?? { code: status, errorCode: 'INTERNAL_ERROR', message: 'Asked for by a test', errors: [], timestamp: Date.now() },
    status as ContentfulStatusCode,
  );
}

/** Begins an answer, and cuts the connection. Tests without a server have none to cut: there the stream itself fails. */
function brokenStream({ env }: Context): ReadableStream {
  const { cutOff } = (env ?? {}) as RequestOrigin;
  return new ReadableStream({
    async pull(controller) {
      await sleep(10);
      if (cutOff) cutOff();
      else controller.error(new Error('Dropped by a test'));
    },
  });
}
