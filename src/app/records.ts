import { openDatabase } from '../platform/browser-database';

/** Imported before everything else: the browser opens the records while it reads the other scripts. */
export const records = openDatabase();
// Whoever uses them hears of it.
records.catch(() => undefined);
