import { root } from './setup.mjs';

/** A module in TypeScript, by its path in the repository. */
export async function load(path) {
  // Here, because a fresh checkout has no packages until `setUp` has run.
  const { runnerImport } = await import('vite');
  return (await runnerImport(`${root}${path}`, { configFile: false, root, logLevel: 'error' })).module;
}
