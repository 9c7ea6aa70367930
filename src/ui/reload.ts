import { withTimeout } from '../base/timing';

/** Who taps a button waits no longer than this for its answer. */
const serverWaitMs = 5_000;

/** While a release reaches one server after the other, the next answer may come from one that lacks the files again. */
const calm = 60_000;

/** Without a connection, or while the server is being restarted, a new start would end on a page of the browser or of a gateway. */
export function canReload(): Promise<boolean> {
  return withTimeout(fetch('/', { method: 'HEAD', cache: 'no-store' }), serverWaitMs).then(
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

/**
 * For a script that a user waits for and that doesn't come. When the server has gone on to another version of the app and no
 * longer has the files of this one, only a new start brings them.
 */
export async function reloadIfReplaced(error: unknown): Promise<never> {
  if (!hasJustReloaded() && (await isReplaced())) {
    location.reload();
    await new Promise(() => undefined);
  }
  throw error;
}

/** What is missing after a new start, too, isn't brought by the next one. */
export const hasJustReloaded = () =>
  performance.now() < calm &&
  performance.getEntriesByType('navigation').some((visit) => 'type' in visit && visit.type === 'reload');

/** Each version has an import map of its own. What a network shows in place of every page, such as its sign-in, has none. */
function isReplaced(): Promise<boolean> {
  const map = document.querySelector('[type=importmap]')?.textContent ?? '';
  const page = fetch('/', { cache: 'no-store' }).then((answer) => (answer.ok ? answer.text() : map));
  return withTimeout(page, serverWaitMs).then(
    (text) => text.includes('type="importmap"') && !text.includes(map),
    () => false,
  );
}
