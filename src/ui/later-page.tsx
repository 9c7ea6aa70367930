import { createContext, useContext, useEffect, useState, type ComponentType, type ReactNode } from 'react';
import { Loader } from '../base/loader';
import { loadTexts, type Area } from '../l10n/texts';
import { useText } from '../l10n/use-text';
import { LoadView } from './load-view';
import { reload, reloadIfReplaced } from './reload';
import { useStore } from './use-store';

/** A page whose script and texts come when it is wanted, or earlier by `load`. */
export interface LaterPage<Props extends object> {
  (props: Props): React.ReactNode;
  readonly load: () => Promise<unknown>;
}

type Frame = (content: ReactNode) => ReactNode;
const noFrame: Frame = (content) => content;

/** Stands around what is shown until a page has loaded, or when it can't: the ways to somewhere else. */
export const StandIn = createContext(noFrame);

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
  const load = async () => (loaded ??= (await Promise.all([fetchPage(), loadTexts(...textAreas)]))[0]);

  function Page(props: Props) {
    const [early] = useState(() => loaded);
    const [script] = useState(() => new Loader(() => load().catch(reloadIfReplaced)));
    const { content } = useStore(script.state);
    const frame = useContext(StandIn);
    useEffect(() => {
      if (!early) void script.load();
    }, [early, script]);
    const Arrived = early ?? content;
    if (!Arrived) return frame(<PageOnItsWay script={script} />);
    // Pages that load later inside this one need no frame of their own.
    return (
      <StandIn value={noFrame}>
        <Arrived {...props} />
      </StandIn>
    );
  }
  return Object.assign(Page, { load });
}

function PageOnItsWay({ script }: { readonly script: Loader<unknown> }) {
  const { shell } = useText();
  const loadAgain = async () => {
    await script.load();
    // Some browsers don't ask again for a script that has failed once.
    if (script.state.get().failure !== null) await reload();
  };
  return (
    <LoadView
      loader={{ state: script.state, reload: loadAgain }}
      title={shell.temporarilyUnavailable}
      describe={() => shell.checkConnection}
    >
      {() => null}
    </LoadView>
  );
}
