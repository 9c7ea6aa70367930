import { Loader } from './loader';

/** A page of a list. Its other fields, such as a total, replace those of the pages before it. */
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

  /** The list may have moved on the service since the last page: items whose `keyOf` is in the list already are left out. */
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
      // The list is loaded again: a page that was asked for before doesn't belong to it.
      const { content, loading } = list.state.get();
      if (loading || content === null) this.clear();
    });
  }
}
