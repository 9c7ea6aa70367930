import type { ComponentType, ReactNode } from 'react';
import type { Observable } from '../base/store';
import type { AddressName, Location, Received } from './addresses';
import type { LaterPage } from './later-page';

/**
 * What a room gives to the app, beside the services that others may use. It is opened when a session begins and
 * dropped with it, so that nothing in it ever meets another user.
 */
export interface Room {
  readonly pages?: RoomPages;
  /** Whether something new in this room waits for the guardian. The tab "Me" shows a dot then. */
  readonly attention?: Observable<boolean>;
  /** Lies over all pages. The function gets the location of the page on top. */
  readonly above?: Observable<((location: string) => ReactNode) | null>;
  /** Sends what the service must still hear from this user, who is signing out. It has a few seconds for that. */
  readonly sayGoodbye?: () => Promise<unknown>;
}

export type RoomPages = { readonly [N in AddressName]?: PageOf<N> };

export interface PageOf<N extends AddressName> extends Door<N> {
  readonly draw: (received: Received<N>) => ReactNode;
  /** Fetches the page's script. */
  readonly load: () => Promise<unknown>;
}

export interface Door<N extends AddressName> {
  /** Who may see the page. By default, users who are signed in. */
  readonly for?: 'everybody' | 'guests';
  /** Where the user is sent instead while the page is closed. */
  readonly elsewhere?: (received: Received<N>) => Location | null;
  /**
   * Fetches what the page needs before it is shown, and resolves when that is enough to draw it. The page tries again
   * whatever fails here.
   */
  readonly prepare?: (received: Received<N>) => Promise<unknown>;
}

/** Fails when a room could not send everything. */
export async function sayGoodbye(rooms: readonly Room[]): Promise<void> {
  // One that fails at once must not cut short what the others still send.
  const said = await Promise.allSettled(rooms.map(async (room) => room.sayGoodbye?.()));
  for (const result of said) if (result.status === 'rejected') throw result.reason;
}

/**
 *     pages: { word: page(WordPage, ({ wordKey }) => ({ store, wordKey })) }
 */
export function page<N extends AddressName, Props extends object>(
  Page: ComponentType<Props> | LaterPage<Props>,
  propsFor: (received: Received<N>) => Props,
  door: Door<N> = {},
): PageOf<N> {
  return {
    ...door,
    draw: (received) => <Page {...propsFor(received)} />,
    load: 'load' in Page ? Page.load : async () => undefined,
  };
}
