/** Without a connection, or while the server is being restarted, a new start would end on a page of the browser or of a gateway. */
export function canReload(): Promise<boolean> {
  return fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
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
