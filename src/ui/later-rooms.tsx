import type { AddressName, Received } from './addresses';
import { laterPage } from './later-page';
import { page, sayGoodbye, type Door, type PageOf, type Room, type RoomPages } from './room';

/**
 * Rooms whose scripts are fetched when one of their pages is wanted, or when nothing else is going on. Until then the app
 * only knows their doors: the names of the pages, which users may enter, and what can be fetched ahead.
 */
export function laterRooms(fetchRooms: () => Promise<readonly Room[]>, doors: { readonly [N in AddressName]?: Door<N> }): Room {
  let opened: Promise<readonly Room[]> | undefined;
  const open = () => {
    opened ??= fetchRooms().catch((error: unknown) => {
      opened = undefined;
      throw error;
    });
    return opened;
  };
  const find = async <N extends AddressName>(name: N): Promise<PageOf<N>> => {
    const found = (await open()).map(({ pages }) => pages?.[name] as PageOf<N> | undefined).find((known) => known);
    if (!found) throw new Error(`No room has the page ${name}`);
    return found;
  };
  const standIn = <N extends AddressName>(name: N) => {
    const Page = laterPage(async () => {
      const found = await find(name);
      await found.load();
      return ({ received }: { readonly received: Received<N> }) => found.draw(received);
    });
    return page<N, { readonly received: Received<N> }>(Page, (received) => ({ received }), {
      ...doors[name],
      async prepare(received) {
        if (!opened) doors[name]?.prepare?.(received).catch(() => undefined);
        const found = await find(name);
        await Promise.all([Page.load(), found.prepare?.(received)]);
      },
    });
  };
  const names = Object.keys(doors) as AddressName[];
  return {
    pages: Object.fromEntries(names.map((name) => [name, standIn(name)])) as RoomPages,
    sayGoodbye: async () => sayGoodbye(await open()),
  };
}
