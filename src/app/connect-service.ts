import { Store } from '../base/store';
import { AuthenticatedApiClient, type ApiRequest } from '../foundation/api-client';
import { ApiSession } from '../foundation/api-session';
import { ClientInfoHeaderProvider } from '../foundation/client-info';
import { createClientLogTransport } from '../foundation/client-log-transport';
import { RemoteConfigStore } from '../foundation/remote-config';
import { acceptLanguage, addClientInfoHeaders, statisticsTimeZone } from '../foundation/request-headers';
import { RuntimeMessages } from '../foundation/runtime-messages';
import { SessionTokenStore } from '../foundation/session-tokens';
import type { Platform } from '../platform/platform';
import type { Installation } from './installation';

interface ConnectionParts {
  readonly installation: Installation;
  readonly platform: Platform;
  /** The language in which the service should answer, as a tag. */
  readonly language: () => string;
  /** The service doesn't know the session any more. */
  readonly onSessionLost: () => Promise<void>;
}

/** Everything by which the app talks to its service, the same for all users. */
export function connectService({ installation, platform, language, onSessionLost }: ConnectionParts) {
  const { preferences, store, domain, consents, distribution, environment, region } = installation;
  const { device, lifecycle } = platform;
  const apiBaseUrl = environment.resolveApiBaseUrl(region);
  const request = fetch.bind(globalThis);
  const messages = new RuntimeMessages(device);
  const hasAcceptedCurrentPolicy = () => consents.hasAcceptedCurrentPolicy(region);

  const shared = { baseUrl: apiBaseUrl, fetch: request, showMessage: messages.showRuntimeMessage };
  const tokens = new SessionTokenStore(store, platform.marks, () => domain.boundRegionCode());
  const apiSession = new ApiSession({ ...shared, tokens, onSessionLost });
  const clientInfo = new ClientInfoHeaderProvider({ preferences, device, distribution, hasAcceptedCurrentPolicy });
  const answered = new Store<ApiRequest | null>(null);
  const api = new AuthenticatedApiClient({
    ...shared,
    onAnswered: (sent) => answered.set(sent),
    session: apiSession,
    headerSteps: [
      addClientInfoHeaders(() => clientInfo.buildClientInfoHeaders()),
      acceptLanguage(language),
      ...(region === 'GLOBAL' ? [statisticsTimeZone(() => device.timeZone(), hasAcceptedCurrentPolicy)] : []),
    ],
  });
  for (const change of [lifecycle, device.online]) change.subscribe(api.checkTime);
  for (const chance of [device.online, device.presses]) chance.subscribe(apiSession.endPause);
  const config = new RemoteConfigStore(api, preferences, `fennostrada_remote_config_production_${region}_${apiBaseUrl}`);
  const failureReports = createClientLogTransport({ region, environment, device, lifecycle, config, clientInfo, fetch: request });
  return { apiBaseUrl, messages, tokens, apiSession, clientInfo, answered, api, config, failureReports };
}
