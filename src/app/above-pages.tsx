import { useMemo } from 'react';
import { PagesContext } from '../ui/pages';
import type { Room } from '../ui/room';
import { useStore } from '../ui/use-store';
import { pagesFor, type PageStackViewProps } from './page-view';

/** Shows what rooms place above all pages. A link in it opens from the page on top. */
export function AbovePages({ stack, house }: PageStackViewProps) {
  const { rooms } = useStore(house);
  const entries = useStore(stack.stack);
  const { id = '', location = '' } = entries.at(-1) ?? {};
  const canPop = entries.length > 1;
  const pages = useMemo(() => pagesFor(id, { canPop, stack, house }), [id, canPop, stack, house]);
  return (
    <PagesContext value={pages}>
      {rooms.map(({ above }, place) => above && <Above key={place} above={above} location={location} />)}
    </PagesContext>
  );
}

function Above({ above, location }: { readonly above: NonNullable<Room['above']>; readonly location: string }) {
  return useStore(above)?.(location);
}
