/** Texts that travel together: what a child reads around a book, what stands before the door, and what a guardian reads. */
const textGroups: Readonly<Record<string, readonly string[]>> = {
  start: ['start'],
  book: ['reader', 'learning', 'practice', 'wordbook', 'dictionary'],
  door: ['documents', 'auth'],
};

/** The file of a text's area in the build. A file for each area would cost more to name in the first script than to load. */
export function textFile(module: string): string | null {
  const [, tag, area = ''] = /\/catalogues\/([^/]+)\/([^/]+)\.ts$/.exec(module) ?? [];
  const group = Object.keys(textGroups).find((name) => textGroups[name]?.includes(area)) ?? 'guardian';
  return tag ? `${group}-${tag}` : null;
}
