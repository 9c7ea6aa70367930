import { readFile, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import type { Plugin } from 'vite';

const worthIt = new Set(['.css', '.html', '.js', '.json', '.svg']);
const copies = { '.br': promisify<Buffer, Buffer>(brotliCompress), '.gz': promisify<Buffer, Buffer>(gzip) };

/** Leaves compressed copies beside the files of a build, so that no request waits for them. */
export function compressed(): Plugin {
  return {
    name: 'compressed',
    apply: 'build',
    async writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle).filter((file) => worthIt.has(extname(file)));
      await Promise.all(
        files.map(async (file) => {
          const path = join(dir, file);
          const content = await readFile(path);
          for (const [ending, compress] of Object.entries(copies)) await writeFile(path + ending, await compress(content));
        }),
      );
    },
  };
}
