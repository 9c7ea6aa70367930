import { useEffect, useState } from 'react';
import { errorKind } from '../base/errors';
import { Store } from '../base/store';
import { recordAppOpen } from '../foundation/app-open';
import { logDebug, logError, logWarn, stackTraceOf } from '../foundation/logger';
import { whenLifecycle } from '../platform/lifecycle';
import { MainTabContext, type MainTabState } from '../ui/main-tab-frame';
import { useMessenger } from '../ui/messenger-view';
import { MaintenancePage, ReadOnlyBanner } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import { startDeepLinks } from './deep-links';
import { browserHistory, PageStack } from './page-stack';
import { PageStackView } from './page-view';
import { followRedirects } from './redirects';
import { destinationOf, fetchPagesAhead } from './routes';
import type { Services } from './services';

/** The app once it has started: its pages, and everything that goes on while somebody uses them. */
export function AppRoot({ services }: { readonly services: Services }) {
  const [stack] = useState(() => createPageStack(services));
  const [tabs] = useState(() => new Store<MainTabState>({ statistics: services.flags().statistics, meBadge: false }));
  const { showToast } = useMessenger();
  const { config, messages } = services;
  useStore(config.remoteConfigNotifier);
  const flags = services.flags();

  useEffect(() => {
    messages.attachMessagePresenter(showToast);
    return () => messages.attachMessagePresenter(null);
  }, [messages, showToast]);

  useEffect(() => keepInStep(services, stack, tabs), [services, stack, tabs]);

  // Once the first page has had the connection to itself.
  useEffect(() => {
    const timer = setTimeout(fetchPagesAhead, 3000);
    return () => clearTimeout(timer);
  }, []);

  // During maintenance no page is left whose questions would bring fresh values.
  useEffect(() => {
    if (flags.enabled) return undefined;
    const timer = setInterval(() => config.refreshRemoteConfigIfStale(), 10_000);
    return () => clearInterval(timer);
  }, [flags.enabled, config]);

  if (!flags.enabled) {
    return <MaintenancePage message={flags.maintenanceMessageIsDefault ? undefined : flags.maintenanceMessage} />;
  }
  return (
    <MainTabContext value={tabs}>
      {flags.readOnly && <ReadOnlyBanner />}
      <PageStackView stack={stack} services={services} />
    </MainTabContext>
  );
}

function createPageStack({ auth, installation, flags }: Services): PageStack {
  return new PageStack(browserHistory(), (location, extra) => {
    const { statistics, supportEntry } = flags();
    const doors = { signedIn: auth.signedIn, region: installation.region, statistics, support: supportEntry };
    return destinationOf(followRedirects(location, extra, doors));
  });
}

/** Follows the session, the switches and the device. Returns the function that ends it. */
function keepInStep(services: Services, stack: PageStack, tabs: Store<MainTabState>): () => void {
  const { auth, config, audioActivity, api, clientInfo, platform } = services;
  const bindAudio = () => {
    const { userId, signingIn } = auth.session.get();
    if (userId === null || signingIn) return;
    audioActivity.bind(userId).catch((error: unknown) => {
      logError('AudioTap', `音频记录恢复失败：${errorKind(error)}`, undefined, stackTraceOf(error));
    });
  };
  bindAudio();
  const ends = [
    auth.session.subscribe(() => {
      bindAudio();
      stack.refresh();
    }),
    config.remoteConfigNotifier.subscribe(() => {
      tabs.update((state) => ({ ...state, statistics: services.flags().statistics }));
      stack.refresh();
    }),
    whenLifecycle(platform.lifecycle, ['resumed'], () => {
      config.refreshRemoteConfigIfStale();
      if (auth.signedIn) void recordAppOpen(api, clientInfo);
    }),
    startDeepLinks(platform.links, (location) => stack.go(location), {
      debug: (message) => logDebug('DeepLink', message),
      warn: (message) => logWarn('DeepLink', message),
    }),
  ];
  return () => ends.forEach((end) => end());
}
