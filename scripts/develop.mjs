import { getRequestListener } from '@hono/node-server';
import { createServer } from 'vite';
import { root, stop } from './setup.mjs';

/** Answers requests to the service, which is loaded afresh when one of its files has changed. */
const service = {
  name: 'development-service',
  configureServer(server) {
    let running;
    const unfinished = new Set();
    const load = async () => {
      const { createService } = await server.ssrLoadModule('/backend/service.ts');
      // Nothing is awaited in here: requests that come together would each start a service, all with one journal.
      if (running?.createService !== createService) {
        for (const response of unfinished) response.destroy();
        running?.service.close();
        running = undefined;
        running = { createService, service: createService() };
      }
      return running.service;
    };
    const answer = async (request, response) => {
      const { fetch } = await load();
      unfinished.add(response);
      response.once('close', () => unfinished.delete(response));
      await getRequestListener((asked) => fetch(asked, { sender: request.socket.remoteAddress }))(request, response);
    };
    server.middlewares.use((request, response, next) => {
      if (/^\/(api|media|__test)\//.test(request.url)) void answer(request, response).catch(next);
      else next();
    });
    server.httpServer.once('listening', () => load().catch((error) => stop(`The service can't start: ${error.message}`)));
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
      watch: { ignored: ['**/.data*/**', '**/dist/**'] },
    },
  });
  try {
    await server.listen();
  } catch (error) {
    stop(`${error.message}. Stop the program that uses it, or choose another: PORT=8100 npm run dev`);
  }
  const { port } = /** @type {any} */ (server.httpServer).address();
  console.log(`\n  Fennostrada runs at http://localhost:${port}\n`);
}
