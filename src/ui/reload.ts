/** Without a connection a new start would end on a page of the browser. */
export function canReload(): Promise<boolean> {
  return fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  );
}

/** Starts the app again; false when it can't. */
export async function reload(): Promise<boolean> {
  const reachable = await canReload();
  if (reachable) location.reload();
  return reachable;
}
