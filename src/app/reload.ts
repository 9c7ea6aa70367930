/** Without a connection a new start would end on a page of the browser. */
export function canReload(): Promise<boolean> {
  return fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  );
}

/** Starts the app anew, if it can. */
export async function reload(): Promise<void> {
  if (await canReload()) location.reload();
}
