import { useCallback, useLayoutEffect, useRef, type RefObject } from 'react';
import type { ReaderHandle } from '../reader/reader-view';

interface ReaderPageLink {
  readonly reader: RefObject<ReaderHandle | null>;
  /** For the reader to tell at which page it stands. */
  readonly onPage: (pageNumber: number) => void;
}

/** Keeps the reader and the page in the address together, whichever of them changes first. */
export function useReaderPage(page: number | null, writeAddress: (pageNumber: number) => void): ReaderPageLink {
  const reader = useRef<ReaderHandle>(null);
  // The page that the reader reports comes back with the address. The reader must not turn to it: the child may have scrolled on.
  const told = useRef(page);
  useLayoutEffect(() => {
    if (!page || page === told.current) return;
    told.current = page;
    reader.current?.scrollToPage(page);
  }, [page]);
  const onPage = useCallback(
    (pageNumber: number) => {
      told.current = pageNumber;
      writeAddress(pageNumber);
    },
    [writeAddress],
  );
  return { reader, onPage };
}
