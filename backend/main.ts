import { createAdaptorServer } from '@hono/node-server';
import { createService } from './service';
import { compressAhead, staticApp } from './server/static-app';

const appFolder = 'dist/app';
const port = Number(process.env.PORT ?? 8096);

await compressAhead(appFolder);
const app = staticApp(appFolder);
let service: ReturnType<typeof createService>;

const server = createAdaptorServer({
  fetch: (request: Request) =>
    /^\/(api|media|__test)\//.test(new URL(request.url).pathname) ? service.fetch(request) : app.fetch(request),
});

function stop(message: string): never {
  console.error(message);
  process.exit(1);
}

server.once('error', (error: NodeJS.ErrnoException) => {
  stop(
    error.code === 'EADDRINUSE'
      ? `Port ${port} is taken. Stop the program that uses it, or choose another: PORT=8100 npm start`
      : `The service can't start: ${error.message}`,
  );
});

// Only who holds the port may write to the data folder.
server.listen(port, '127.0.0.1', () => {
  try {
    service = createService();
  } catch (error) {
    stop(`The service can't start: ${error instanceof Error ? error.message : String(error)}`);
  }
  console.log(`\n  Fennostrada runs at http://localhost:${port}\n`);
});
