import { getRequestListener } from '@hono/node-server';
import { createServer } from 'vite';
import { root, stop } from './setup.mjs';

/** The service, loaded afresh whenever one of its files changes. */
function reloadingService(server) {
  let running;
  return async () => {
    const { createService } = await server.ssrLoadModule('/backend/service.ts');
    if (running?.createService !== createService) {
      await running?.service.close();
      running = { createService, service: createService({}) };
    }
    return running.service;
  };
}

const service = {
  name: 'development-service',
  configureServer(server) {
    const load = reloadingService(server);
    const answer = getRequestListener(async (request, { incoming }) =>
      (await load()).fetch(request, { sender: incoming.socket.remoteAddress }),
    );
    server.middlewares.use((request, response, next) => {
      if (/^\/(api|media|__test)\//.test(request.url ?? '')) void answer(request, response);
      else next();
    });
    server.httpServer.once('listening', () => void load().catch((error) => stop(`The service can't start: ${error.message}`)));
  },
};

export async function develop() {
  process.env.FENNOSTRADA_ENVIRONMENT ??= 'development';
  const chosenPort = process.env.PORT;
  const server = await createServer({
    root,
    plugins: [service],
    server: {
      port: Number(chosenPort ?? 8096),
      strictPort: chosenPort !== undefined,
      host: '127.0.0.1',
      watch: { ignored: ['**/.data/**', '**/dist/**'] },
    },
  });
  try {
    await server.listen();
  } catch (error) {
    stop(`${error.message}. Stop the program that uses it, or choose another: PORT=8100 npm run dev`);
  }
  console.log(`\n  Fennostrada runs at http://localhost:${server.httpServer.address().port}\n`);
}
