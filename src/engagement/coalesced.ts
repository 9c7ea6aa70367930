/** Runs `work` once at a time. All calls that come while it runs share one more run after it. */
export function coalesced(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | null = null;
  let again = false;
  const run = async () => {
    do {
      again = false;
      await work();
    } while (again);
  };
  return () => {
    again = running !== null;
    return (running ??= run().finally(() => (running = null)));
  };
}
