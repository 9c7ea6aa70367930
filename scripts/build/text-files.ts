/** Areas of texts that are loaded in one file: those around a book, and those before a sign-in. A third file has all others. */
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
