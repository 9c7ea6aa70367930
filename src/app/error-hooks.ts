import type { RootOptions } from 'react-dom/client';
import { logError, stackTraceOf, uncaughtErrorMessage } from '../foundation/logger';

function reportUncaughtError(error: unknown, source: string): void {
  logError('UncaughtError', uncaughtErrorMessage(error, source), undefined, stackTraceOf(error));
}

/** Writes a line for every error that was not caught. The browser's own report still follows. */
export function installErrorHooks(): void {
  addEventListener('error', (event) => reportUncaughtError(event.error, 'platform'));
  addEventListener('unhandledrejection', (event) => reportUncaughtError(event.reason, 'zone'));
}

function reportComponentError(error: unknown): void {
  reportUncaughtError(error, 'react');
  // This function takes the place of React's own report, which developers would miss.
  console.error(error);
}

/** Errors of components: the ones that a page's boundary caught, and the ones that took the whole app down. */
export const componentErrorHooks: RootOptions = {
  onCaughtError: reportComponentError,
  onUncaughtError: reportComponentError,
};
