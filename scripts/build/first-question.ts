import { createServer, type Rolldown } from 'vite';
import type { Question } from '../../src/app/first-screen/draw.ts';
import type { drawQuestion } from '../../src/app/first-screen/question.tsx';
import { neededFiles } from './needed-files.ts';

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
  return neededFiles(bundle, ['/privacy-consent-gate.tsx'], ({ name }) => ['index', 'study', 'react'].includes(name))
    .map((file) => bundle[file])
    .map((file) => (file?.type === 'asset' ? String(file.source).trim() : ''))
    .join('');
}
