/** Runs one at a time. Calls while it runs join it, and however many they are, it runs just once more for them. */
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
