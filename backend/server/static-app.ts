import { existsSync, readdirSync } from 'node:fs';
import { readFile, rename, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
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

const worthIt = new Set(['.css', '.html', '.js', '.json', '.svg', '.webmanifest']);

/** Leaves compressed copies beside the files of a new build, so that no request waits for them. */
export async function compressAhead(folder: string): Promise<void> {
  const names = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => worthIt.has(extname(name)));
  await Promise.all(
    names.flatMap((name) =>
      [
        { ending: '.br', compress: promisify<Buffer, Buffer>(brotliCompress) },
        { ending: '.gz', compress: promisify<Buffer, Buffer>(gzip) },
      ].map(async ({ ending, compress }) => {
        const copy = join(folder, name + ending);
        if (existsSync(copy)) return;
        // Another service may start on the same build at this moment.
        const part = `${copy}.${process.pid}`;
        await writeFile(part, await compress(await readFile(join(folder, name))));
        await rename(part, copy);
      }),
    ),
  );
}
