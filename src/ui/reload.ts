import { withTimeout } from '../base/timing';

/** Who taps a button waits no longer than this for its answer, in milliseconds. */
const patience = 5_000;

/** Without a connection, or while the server is being restarted, a new start would end on a page of the browser or of a gateway. */
export function canReload(): Promise<boolean> {
  return withTimeout(fetch('/', { method: 'HEAD', cache: 'no-store' }), patience).then(
    ({ ok }) => ok,
    () => false,
  );
}

/** Starts the app again; false when it can't. */
export async function reload(): Promise<boolean> {
  const reachable = await canReload();
  if (reachable) location.reload();
  return reachable;
}
