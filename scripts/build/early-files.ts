import type { Plugin, Rolldown } from 'vite';
import { supportedAppLocales } from '../../src/l10n/locale.ts';
import { appPlace } from './app-place.ts';
import { neededFiles } from './needed-files.ts';

/** What every book needs. It comes as one file, and at a book's address ahead of the first script. */
export const bookScripts = ['/study-rooms.ts', '/book-learning-screen.tsx'];

/**
 * A few lines in the page ask at once for all that a start needs: the first scripts, the texts of the device's language,
 * at a book's address the reader, and on a new device the question to its guardian. Links in the head, for everybody,
 * would delay the first screen.
 */
export function earlyFiles(): Plugin {
  return {
    name: 'early-files',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk');
        const atOnce = new Set(chunks.flatMap(({ isEntry, fileName, imports }) => (isEntry ? [fileName, ...imports] : [])));
        const filesOf = (...sources: readonly string[]) => neededFiles(bundle, sources, ({ fileName }) => atOnce.has(fileName));
        const textsOf = (area: string) =>
          Object.fromEntries(
            supportedAppLocales.map((tag) => [tag.replace('-BR', ''), filesOf(`/catalogues/${tag}/${area}.ts`)]),
          );
        const storyFont = Object.keys(bundle).filter((file) => /andika-latin-400-.*woff2$/.test(file));
        const first = chunks.filter(({ name }) => ['index', 'react'].includes(name)).map(({ fileName }) => fileName);
        const script = `
          const tag = navigator.language.replace(/^zh-(TW|HK|MO|Hant).*/, 'zh-Hant');
          const isNew = () => {
            try {
              return localStorage.length === 0;
            } catch {
              return false;
            }
          };
          const inLanguage = (texts) => texts[tag] ?? texts[tag.split('-')[0]] ?? [];
          const files = [...${JSON.stringify(first)}, ...inLanguage(${JSON.stringify(textsOf('start'))})];
          if (location.pathname.startsWith('/learn/')) {
            files.push(...inLanguage(${JSON.stringify(textsOf('reader'))}), ...${JSON.stringify([...filesOf(...bookScripts), ...storyFont])});
          }
          if (isNew()) files.push(...inLanguage(${JSON.stringify(textsOf('auth'))}), ...${JSON.stringify(filesOf('/privacy-consent-gate.tsx'))});
          for (const file of files) {
            const as = { css: 'style', woff2: 'font' }[file.split('.').pop()];
            const kind = as ? { rel: 'preload', as } : { rel: 'modulepreload' };
            document.head.append(Object.assign(document.createElement('link'), kind, { href: '/' + file, crossOrigin: '' }));
          }`;
        return chunks.length === 0 ? html : html.replace(appPlace, () => `<script>{${script}\n    }</script>\n    ${appPlace}`);
      },
    },
  };
}
