// Builds the app and its development service into dist/, unless nothing has changed since the last time.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { root } from './setup.mjs';

const stamp = `${root}dist/built`;

// Book folders are read while the service runs, they aren't part of it.
const ignored = new Set(['books', 'fixtures']);

function* sources(path) {
  const found = statSync(`${root}${path}`);
  if (!found.isDirectory()) return yield `${path} ${found.size} ${found.mtimeMs}`;
  for (const name of readdirSync(`${root}${path}`).sort()) {
    if (!ignored.has(name) || path !== 'backend') yield* sources(`${path}/${name}`);
  }
}

function fingerprint() {
  const settings = Object.keys(process.env).filter((name) => name.startsWith('FENNOSTRADA_'));
  const hash = createHash('sha256').update(
    settings
      .sort()
      .map((name) => `${name}=${process.env[name]}\n`)
      .join(''),
  );
  for (const path of [
    'src',
    'backend',
    'public',
    'index.html',
    'vite.config.ts',
    'scripts/build',
    'package.json',
    'package-lock.json',
  ]) {
    if (existsSync(`${root}${path}`)) for (const line of sources(path)) hash.update(line);
  }
  return hash.digest('hex');
}

export async function build() {
  // The service on this machine is not the real one: the app that talks to it is a development build.
  process.env.FENNOSTRADA_ENVIRONMENT ??= 'development';
  const wanted = fingerprint();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Building …');
  rmSync(stamp, { force: true });
  const vite = await import('vite');
  await Promise.all([
    // In a folder of its own: from that of a production build, `npm start` would serve an app that talks to the real service.
    vite.build({ root, logLevel: 'warn', build: { outDir: 'dist/app', emptyOutDir: true } }),
    vite.build({
      root,
      configFile: false,
      logLevel: 'warn',
      build: {
        ssr: 'backend/main.ts',
        target: 'node20',
        outDir: 'dist/backend',
        copyPublicDir: false,
        rolldownOptions: { output: { entryFileNames: 'main.js' } },
      },
    }),
  ]);
  writeFileSync(stamp, wanted);
}
