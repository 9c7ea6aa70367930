import { createServer, type Rolldown } from 'vite';
import type { Question } from '../../src/app/first-screen/draw.ts';
import type { drawQuestion } from '../../src/app/first-screen/question.tsx';

/** The question to a new family's guardian, drawn by the app's own pieces, with the styles that the page doesn't have yet. */
export async function firstQuestion(bundle: Rolldown.OutputBundle): Promise<Question> {
  const server = await createServer({
    configFile: false,
    appType: 'custom',
    logLevel: 'error',
    server: { middlewareMode: true, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  try {
    const { drawQuestion: draw } = (await server.ssrLoadModule('/src/app/first-screen/question.tsx')) as {
      drawQuestion: typeof drawQuestion;
    };
    return { styles: laterStyles(bundle), pages: await draw() };
  } finally {
    await server.close();
  }
}

function laterStyles(bundle: Rolldown.OutputBundle): string {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const needed = new Set(chunks.filter(({ moduleIds }) => moduleIds.some((id) => id.endsWith('/privacy-consent-gate.tsx'))));
  // A set also hands out what is added while it is gone through.
  for (const { imports } of needed) {
    for (const chunk of chunks) {
      if (imports.includes(chunk.fileName) && !['index', 'study', 'react'].includes(chunk.name)) needed.add(chunk);
    }
  }
  return [...needed]
    .flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])])
    .map((file) => bundle[file])
    .map((sheet) => (sheet?.type === 'asset' ? String(sheet.source).trim() : ''))
    .join('');
}
