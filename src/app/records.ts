import { openDatabase } from '../platform/browser-database';

/**
 * Imported before everything else: the browser opens the records while it reads the other scripts. A page that is only
 * prepared leaves them alone: by the time it is opened, they may have been closed or cleared.
 */
export const records = document.prerendering ? undefined : openDatabase();
// Their first use reports it.
records?.catch(() => undefined);
