import { useEffect, useMemo } from 'react';
import { Loader } from '../base/loader';

/** Loads what only this page needs, when it opens. `ask` must stay the same function; a new one asks for something else. */
export function useLoader<T>(ask: () => Promise<T>): Loader<T> {
  const loader = useMemo(() => new Loader(ask), [ask]);
  useEffect(() => {
    // A page that is shown again has its content already.
    if (loader.state.get().content === null) void loader.load();
  }, [loader]);
  return loader;
}
