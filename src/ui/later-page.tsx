import { createContext, useContext, useEffect, useState, type ComponentType, type ReactNode } from 'react';
import { loadTexts, type Area } from '../l10n/texts';
import { LoadingView } from './spinner';

/** A page whose script and texts come when it is wanted, or earlier by `load`. */
export interface LaterPage<Props extends object> {
  (props: Props): React.ReactNode;
  readonly load: () => Promise<unknown>;
}

/** Shown until a page has loaded. */
export const StandIn = createContext<ReactNode>(<LoadingView />);

/**
 *     const WordListPage = laterPage(async () => (await import('./word-list-page')).WordListPage, 'wordbook');
 *
 * React's own `lazy` would keep a script that has arrived waiting for up to 300 ms, so that what stands in for it
 * can be seen.
 */
export function laterPage<Props extends object>(
  fetchPage: () => Promise<ComponentType<Props>>,
  ...textAreas: readonly Area[]
): LaterPage<Props> {
  let loaded: ComponentType<Props> | null = null;
  const load = async () => {
    if (loaded) return loaded;
    const [page] = await Promise.all([fetchPage(), loadTexts(...textAreas)]);
    return (loaded = page);
  };

  function Page(props: Props) {
    const [Arrived, setArrived] = useState(() => loaded);
    const [failure, setFailure] = useState<unknown>(null);
    const standIn = useContext(StandIn);
    useEffect(() => {
      if (!Arrived) load().then((page) => setArrived(() => page), setFailure);
    }, [Arrived]);
    // For the boundary around the page.
    if (failure !== null) throw failure;
    if (!Arrived) return standIn;
    // Pages that load later inside this one need no frame of their own.
    return (
      <StandIn value={<LoadingView />}>
        <Arrived {...props} />
      </StandIn>
    );
  }
  return Object.assign(Page, { load });
}
