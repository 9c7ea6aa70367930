import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/**
 * Headers that any host of the app sends with each file. The build writes the rules for scripts, pictures and connections
 * into the page. Only the rule about frames doesn't work there.
 */
const safeguards = {
  'Content-Security-Policy': "frame-ancestors 'none'",
  'Referrer-Policy': 'same-origin',
  'X-Content-Type-Options': 'nosniff',
};

/** Only files that the build names after their contents lie there; those with lasting names have folders of their own. */
const isNamedByContents = (path: string): boolean => /^\/assets\/[^/]+$/.test(path);

/** The built app: its files, and its one page for every other address. A script that is missing must not come as that page. */
export function staticApp(folder: string): Hono {
  const files = serveStatic({
    root: folder,
    precompressed: true,
    onFound: (_, c) => {
      c.header('Cache-Control', isNamedByContents(c.req.path) ? 'public, max-age=31536000, immutable' : 'no-cache');
    },
  });
  const page = serveStatic({
    path: join(folder, 'index.html'),
    precompressed: true,
    onFound: (_, c) => c.header('Cache-Control', 'no-cache'),
  });
  return new Hono()
    .use(async (c, next) => {
      await next();
      for (const [name, value] of Object.entries(safeguards)) c.header(name, value);
    })
    .get('*', files, async (c, next) => (c.req.path.startsWith('/assets/') ? await next() : await page(c, next)));
}
