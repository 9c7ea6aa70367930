import { createContext, useContext, useEffect } from 'react';
import type { AddressName, Location, Way } from './addresses';

/**
 * How a screen moves on. Pages lie on one another as on a phone: the page below stays as it was left
 * and appears again when the page above it closes.
 */
export interface Pages {
  /** Starts a new stack with this page. */
  go<N extends AddressName>(name: N, ...way: Way<N>): void;
  /** Starts a new stack with the page of a location that was kept or came from outside. */
  follow(location: Location): void;
  /** Puts a page on top. Resolves when it has closed. */
  push<N extends AddressName>(name: N, ...way: Way<N>): Promise<void>;
  /** Fetches what a page will need, for example when a finger touches the button that opens it. */
  prepare<N extends AddressName>(name: N, ...way: Way<N>): void;
  /** Closes this page without asking the user. */
  close(): void;
  /** What the arrow in a page's bar does: asks `useLeaveGuard`, then closes; the lowest page leads to `otherwise`. */
  back(otherwise?: Location): Promise<void>;
  /** Gives this page another address: no new entry in the history, no new page. */
  replace<N extends AddressName>(name: N, ...way: Way<N>): void;
  /** Whether a page lies below this one. */
  readonly canPop: boolean;
  /** Whether this page is the one on top at the moment. */
  readonly onTop: boolean;
  /** Aborts when this page has closed, to end what belongs to it. A page that is only covered is still open. */
  readonly closed: AbortSignal;
  /** @internal Called by `useLeaveGuard`. */
  guard(mayLeave: LeaveGuard): () => void;
}

/** Whether a page may be left. A link from outside leads away from the whole page, a step back perhaps only from a part of it. */
export type LeaveGuard = (way: { readonly byLink: boolean }) => Promise<boolean>;

export const PagesContext = createContext<Pages | null>(null);

export function usePages(): Pages {
  const pages = useContext(PagesContext);
  if (!pages) throw new Error('usePages needs a page around it');
  return pages;
}

/** While `mayLeave` is given, leaving this page asks it first, whichever way the user goes back. */
export function useLeaveGuard(mayLeave: LeaveGuard | null): void {
  const pages = usePages();
  useEffect(() => (mayLeave ? pages.guard(mayLeave) : undefined), [pages, mayLeave]);
}
