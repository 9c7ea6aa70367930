import type { Rolldown } from 'vite';

/** The scripts with these sources and all that they import, but for those that are there already, each with its styles. */
export function neededFiles(
  bundle: Rolldown.OutputBundle,
  sources: readonly string[],
  isThere: (chunk: Rolldown.OutputChunk) => boolean,
): readonly string[] {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const needed = new Set(chunks.filter(({ moduleIds }) => sources.some((source) => moduleIds.some((id) => id.endsWith(source)))));
  // A set also hands out what is added while it is gone through.
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName) && !isThere(chunk)) needed.add(chunk);
  }
  return [...needed].flatMap(({ fileName, viteMetadata }) => [fileName, ...(viteMetadata?.importedCss ?? [])]);
}
