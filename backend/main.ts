import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { staticApp } from './server/static-app';
import { createService } from './service';

const appFolder = 'dist/app';
const usualPort = 8096;
const chosenPort = process.env.PORT;

function stop(message: string): never {
  console.error(message);
  process.exit(1);
}

const app = staticApp(appFolder);
let service: ReturnType<typeof createService>;
try {
  service = createService();
} catch (error) {
  stop(`The service can't start: ${error instanceof Error ? error.message : String(error)}`);
}

const server = createAdaptorServer({
  fetch: (request, { incoming, outgoing }) =>
    /^\/(api|media|__test)\//.test(new URL(request.url).pathname)
      ? service.fetch(request, { sender: incoming.socket.remoteAddress, cutOff: () => outgoing.destroy() })
      : app.fetch(request),
});

/** When the port is taken, tries the next one. If the developer chose the port, the service stops and says so. */
async function listen(port: number): Promise<void> {
  try {
    server.listen(port, '127.0.0.1');
    await once(server, 'listening');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code !== 'EADDRINUSE') stop(`The service can't start: ${message}`);
    if (chosenPort !== undefined) {
      stop(`Port ${port} is taken. Stop the program that uses it, or choose another: PORT=8100 npm start`);
    }
    console.log(`Port ${port} is taken.`);
    await listen(port + 1);
  }
}

await listen(Number(chosenPort ?? usualPort));
console.log(`\n  Fennostrada runs at http://localhost:${(server.address() as AddressInfo).port}\n`);
