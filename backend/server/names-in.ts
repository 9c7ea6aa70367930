import { readdirSync } from 'node:fs';

/** What lies in a folder, in its order. macOS leaves a hidden file in each folder that somebody looks into. */
export const namesIn = (folder: string): readonly string[] =>
  readdirSync(folder)
    .filter((name) => !name.startsWith('.'))
    .sort();
