import '../ui/theme.css';
import { records } from './records';

import type { ReactNode } from 'react';
import { configureLogger, parseLogLevel } from '../foundation/logger';
import { showTexts } from '../l10n/texts';
import { browserPlatform } from '../platform/browser-platform';
import type { HostDoor } from '../platform/host-door';
import { browserMarks } from '../platform/marks';
import type { Platform } from '../platform/platform';
import { tellEveryTap } from '../ui/every-tap';
import { keepFocus } from '../ui/keep-focus';
import { quietFocusAfterTaps } from '../ui/quiet-focus';
import { scrollByKeys } from '../ui/scroll-by-keys';
import { ignoreSecondTaps } from '../ui/second-taps';
import { AppBootstrapRoot } from './app-bootstrap-root';
import { AppInitializer } from './app-initializer';
import { componentErrorHooks, installErrorHooks } from './error-hooks';
import { appPackage, buildSettings } from './settings';

const settings = buildSettings();
configureLogger(parseLogLevel(settings.logLevel) ?? undefined);
installErrorHooks();
tellEveryTap();
ignoreSecondTaps();
keepFocus();
quietFocusAfterTaps();
scrollByKeys();

// What draws pages is half of all scripts that a start needs, and the last that is used.
const drawing = import('react-dom/client');

async function draw(page: ReactNode): Promise<void> {
  const { createRoot } = await drawing;
  createRoot(document.getElementById('app') ?? document.body, componentErrorHooks).render(page);
}

async function start(): Promise<void> {
  const { fennostradaHost: door } = globalThis as { readonly fennostradaHost?: HostDoor };
  let host = (platform: Platform) => platform;
  if (door) {
    const { hostedPlatform } = await import('../platform/host-door');
    host = (platform) => hostedPlatform(platform, door);
  }
  // Written out here, so that other builds leave these files out.
  if (import.meta.env.FENNOSTRADA_ENVIRONMENT === 'development') {
    if (location.pathname === '/gallery' || location.pathname === '/devices') {
      // The question to a new family stays until nothing is loading, and here some pieces always are.
      document.getElementById('first-screen')?.remove();
      await showTexts('en');
      const { Gallery } = await import('../ui/gallery');
      const { DevicesPage } = await import('./played-host/devices-page');
      return draw(location.pathname === '/gallery' ? <Gallery /> : <DevicesPage />);
    }
    if (browserMarks.has('played-device')) host = (await import('./played-host/played-host')).playHost;
  }
  // A page that a browser prepares in case the user opens it must not take over from one that is in use.
  if (document.prerendering) await new Promise((shown) => document.addEventListener('prerenderingchange', shown));
  const platform = host(browserPlatform(appPackage, records, (why) => void initializer.stepBack(why)));
  const initializer: AppInitializer = new AppInitializer(platform, settings);
  await Promise.all([initializer.start(), draw(<AppBootstrapRoot initializer={initializer} links={platform.links} />)]);
}

// Not awaited: an await out here would have the build cut the start into two dozen files.
void start();
