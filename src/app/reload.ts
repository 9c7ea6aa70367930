/** Starts the app anew; without a connection that would end on a page of the browser, so everything stays as it is. */
export async function reload(): Promise<void> {
  const reachable = await fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  );
  if (reachable) location.reload();
}
