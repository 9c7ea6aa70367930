import { Loader } from './loader';

/** A part of a list that the service gives page by page. What else the newest page says holds for the whole list. */
export interface ListPage<Item> {
  readonly items: readonly Item[];
  /** Where the next page begins; null after the last one. */
  readonly next: string | null;
}

/**
 * Adds page after page to a list while the user scrolls:
 *
 *     const words = new Loader(() => fetchWords(null));
 *     const moreWords = new MorePages(words, fetchWords, ({ wordKey }) => wordKey);
 *     <LoadView loader={words}>…</LoadView>
 *     <MorePagesView pages={moreWords} />
 */
export class MorePages<Page extends ListPage<unknown>> extends Loader<void> {
  readonly list: Loader<Page>;

  /** `keyOf` tells whether an item is there already: lists move while they are read. */
  constructor(list: Loader<Page>, ask: (from: string) => Promise<Page>, keyOf: (item: Page['items'][number]) => unknown) {
    super(async (visit) => {
      const { content, loading } = list.state.get();
      if (loading || !content?.next) return;
      const page = await ask(content.next);
      if (visit.over) return;
      list.change((before) => {
        const known = new Set(before.items.map(keyOf));
        return { ...page, items: [...before.items, ...page.items.filter((item) => !known.has(keyOf(item)))] };
      });
    });
    this.list = list;
    list.state.subscribe(() => {
      // The list begins anew: a page of the one before has no place in it.
      const { content, loading } = list.state.get();
      if (loading || content === null) this.clear();
    });
  }
}
