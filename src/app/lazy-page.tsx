import { useEffect, useState, type ComponentType } from 'react';
import { loadTexts, type Area } from '../l10n/texts';
import { LoadingView } from '../ui/spinner';

/**
 * A page whose script and texts come when it is wanted, or earlier by `prepare`. React's own `lazy` would keep a
 * script that has arrived waiting for up to 300 ms, so that what stands in for it can be seen.
 */
export function lazyPage<Props extends object>(load: () => Promise<ComponentType<Props>>, ...textAreas: readonly Area[]) {
  let loaded: ComponentType<Props> | null = null;
  const prepare = async () => {
    if (loaded) return loaded;
    const [page] = await Promise.all([load(), loadTexts(...textAreas)]);
    return (loaded = page);
  };

  function LazyPage(props: Props) {
    const [Page, setPage] = useState(() => loaded);
    const [failure, setFailure] = useState<unknown>(null);
    useEffect(() => {
      if (!Page) prepare().then((arrived) => setPage(() => arrived), setFailure);
    }, [Page]);
    // For the boundary around the page.
    if (failure !== null) throw failure;
    return Page ? <Page {...props} /> : <LoadingView />;
  }
  return Object.assign(LazyPage, { prepare });
}
