import type { Loaded, Loader } from '../base/loader';
import { useStore } from './use-store';
import { useWhenOnline } from './use-when-online';

/** What a loader holds. When it has failed, it is asked again when the connection is back. */
export function useLoaded<T>(loader: Pick<Loader<T>, 'state' | 'load'>): Loaded<T> {
  const loaded = useStore(loader.state);
  useWhenOnline(() => {
    if (loaded.failure !== null) void loader.load();
  });
  return loaded;
}
