import { awaitsConnection, type Loaded, type Loader } from '../base/loader';
import { useStore } from './use-store';
import { useWhenOnline } from './use-when-online';

/** What a loader holds. When the connection is back, it is asked again for what hasn't come. */
export function useLoaded<T>(loader: Pick<Loader<T>, 'state' | 'reload'>): Loaded<T> {
  const loaded = useStore(loader.state);
  useWhenOnline(() => {
    if (awaitsConnection(loader.state.get())) void loader.reload();
  });
  return loaded;
}
