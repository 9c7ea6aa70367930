import { FormatError } from '../base/errors';
import type { Device } from '../platform/device';
import type { Lifecycle } from '../platform/lifecycle';
import { ApiRequestError } from './api';
import type { ClientInfoHeaderProvider } from './client-info';
import { ClientLogUploadQueue, type ClientLogEvent } from './client-log-queue';
import type { ServiceEnvironment } from './environment';
import { redactLogFields } from './log-redaction';
import { parseLogLevel, reaches } from './logger';
import { serviceEndpointsFor, type ServiceRegion } from './region';
import type { RemoteConfigStore } from './remote-config';

/** What the user was doing when something failed: starting the app, or signing in. */
type ClientFailureScene = 'app_bootstrap' | 'auth';

interface ClientLogParts {
  readonly region: ServiceRegion;
  readonly environment: ServiceEnvironment;
  readonly device: Pick<Device, 'operatingSystem'>;
  readonly lifecycle: Lifecycle;
  readonly config: RemoteConfigStore;
  readonly clientInfo: ClientInfoHeaderProvider;
  readonly fetch: typeof fetch;
}

const reportAnswerMs = 10_000;

/** Reports failures to the service, without any data about the user. */
export class ClientLogTransport {
  readonly #parts: ClientLogParts;
  readonly #queue: ClientLogUploadQueue;
  readonly #closing = new AbortController();

  constructor(parts: ClientLogParts) {
    this.#parts = parts;
    this.#queue = new ClientLogUploadQueue((events) => this.#post(events), parts.lifecycle);
  }

  reportClientFailure(scene: ClientFailureScene, error: unknown): void {
    if (!isWanted(scene, this.#parts.config)) return;
    this.#queue.enqueue({
      ts: new Date().toISOString(),
      scene,
      action: 'failed',
      level: 'error',
      fields: redactLogFields({ error_kind: kindOf(error) }),
    });
  }

  close(): void {
    this.#closing.abort();
    this.#queue.dispose();
  }

  async #post(events: readonly ClientLogEvent[]): Promise<number> {
    const { clientInfo, region, fetch } = this.#parts;
    const headers = await clientInfo.buildClientInfoHeaders();
    // The guardian has withdrawn the consent since the events were queued.
    if (!headers['X-Device-Id']) {
      this.close();
      return 0;
    }
    const response = await fetch(`${serviceEndpointsFor(region).apiOrigin}/api/v1/logging/events`, {
      method: 'POST',
      headers: { ...headers, 'Content-Type': 'application/json' },
      body: JSON.stringify({ schemaVersion: 1, context: await this.#context(), events }),
      credentials: 'omit',
      // So that the last batch is still sent while the app closes.
      keepalive: true,
      signal: AbortSignal.any([this.#closing.signal, AbortSignal.timeout(reportAnswerMs)]),
    });
    return response.status;
  }

  async #context(): Promise<Readonly<Record<string, string | undefined>>> {
    const { p, av, bn } = await this.#parts.clientInfo.loadClientInfo();
    const platform = p?.toLowerCase();
    return {
      platform: platform === 'ohos' ? 'harmony' : platform,
      appVersion: av,
      buildNumber: bn,
      buildMode: 'release',
      appEnv: 'production',
    };
  }
}

/** Only phones in production report failures. */
export function createClientLogTransport(parts: ClientLogParts): ClientLogTransport | null {
  const onPhone = ['android', 'ios', 'ohos'].includes(parts.device.operatingSystem.toLowerCase());
  return parts.environment.isProduction && onPhone ? new ClientLogTransport(parts) : null;
}

/** Read for every event: the operators may turn reports on and off at any time. */
function isWanted(scene: ClientFailureScene, config: RemoteConfigStore): boolean {
  const keyOf = (setting: string) => {
    const older = `app.logs.sls.${setting}`;
    const key = `app.logs.client.${setting}`;
    return !config.remoteConfigHasKey(key) && config.remoteConfigHasKey(older) ? older : key;
  };
  const scenes = (config.remoteConfigEntry(keyOf('scenes')) ?? config.remoteConfigString(keyOf('scenes')).split(','))
    .map((name) => String(name).trim().toLowerCase())
    .filter(Boolean);
  return (
    config.remoteConfigBool(keyOf('enabled')) &&
    reaches('error', parseLogLevel(config.remoteConfigString(keyOf('level'))) ?? 'error') &&
    (scenes.length === 0 || scenes.includes(scene)) &&
    Math.random() < config.remoteConfigDouble(keyOf('sample_rate'))
  );
}

function kindOf(error: unknown): string {
  if (error instanceof ApiRequestError) {
    if (error.kind === 'badResponse') return 'http_response';
    return error.kind.endsWith('Timeout') ? 'timeout' : 'network';
  }
  return error instanceof FormatError || error instanceof SyntaxError ? 'invalid_response' : 'operation';
}
