import { createRoot } from 'react-dom/client';
import { configureLogger, parseLogLevel } from '../foundation/logger';
import { showTexts } from '../l10n/texts';
import { browserPlatform } from '../platform/browser-platform';
import { browserInstance } from '../platform/instance';
import '../ui/theme.css';
import { AppInitializer } from './app-initializer';
import { componentErrorHooks, installErrorHooks } from './error-hooks';
import { appPackage, buildSettings, isDevelopmentBuild } from './settings';
import { StartView } from './start-view';

const settings = buildSettings();
configureLogger(parseLogLevel(settings.logLevel) ?? undefined);
installErrorHooks();

const root = createRoot(document.getElementById('app') ?? document.body, componentErrorHooks);

if (isDevelopmentBuild && location.pathname === '/gallery') {
  const [{ Gallery }] = await Promise.all([import('../ui/gallery'), showTexts('en')]);
  root.render(<Gallery />);
} else {
  const platform = browserPlatform(appPackage);
  const initializer = new AppInitializer(platform, settings);
  root.render(<StartView initializer={initializer} links={platform.links} />);
  await browserInstance().takeOver(platform.settle, () => void stepBack());
  await initializer.start();
}

/** Another window has taken over: this one must not write any more, so everything in it ends. */
async function stepBack(): Promise<void> {
  const { OtherWindowPage } = await import('./other-window-page');
  root.render(<OtherWindowPage />);
}
