import { getRequestListener } from '@hono/node-server';
import { createServer } from 'vite';
import { root, stop } from './setup.mjs';

const port = Number(process.env.PORT ?? 8096);

/** The app with hot reload, and the service loaded afresh whenever one of its files changes. */
const service = {
  name: 'development-service',
  configureServer(server) {
    let running;
    const load = async () => {
      const { createService } = await server.ssrLoadModule('/backend/service.ts');
      if (running?.createService !== createService) {
        await running?.service.close();
        running = { createService, service: createService({}) };
      }
      return running.service;
    };
    const answer = getRequestListener(async (request) => (await load()).fetch(request));
    server.middlewares.use((request, response, next) => {
      if (/^\/(api|media|__test)\//.test(request.url ?? '')) void answer(request, response);
      else next();
    });
  },
};

export async function develop() {
  process.env.FENNOSTRADA_ENVIRONMENT ??= 'development';
  const server = await createServer({
    root,
    plugins: [service],
    server: { port, strictPort: true, host: '127.0.0.1', watch: { ignored: ['**/.data/**', '**/dist/**'] } },
  });
  try {
    await server.listen();
  } catch (error) {
    stop(`${error.message}. Stop the program that uses it, or choose another: PORT=8100 npm run dev`);
  }
  console.log(`\n  Fennostrada runs at http://localhost:${port}\n`);
}
