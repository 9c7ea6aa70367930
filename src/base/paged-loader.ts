import { Loader } from './loader';

/** A part of a list that the service gives page by page. */
export interface ListPage<Item> {
  readonly items: readonly Item[];
  /** Where the next page begins; null after the last one. */
  readonly next: string | null;
}

/**
 * A list that grows while somebody scrolls. `load` brings its first page; `<FurtherPages>` below the list
 * brings the others:
 *
 *     const words = new PagedLoader((from) => fetchWords(from), ({ wordKey }) => wordKey);
 */
export class PagedLoader<Page extends ListPage<unknown>> extends Loader<Page> {
  /** The way of the next page, which can fail while the list stands. */
  readonly more: Loader<void>;

  /** `ask` gets null for the first page. `keyOf` tells whether an item is there already: lists move while they are read. */
  constructor(ask: (from: string | null) => Promise<Page>, keyOf: (item: Page['items'][number]) => unknown) {
    super(() => ask(null));
    this.more = new Loader(async (visit) => {
      const { content, loading } = this.state.get();
      if (loading || !content?.next) return;
      const page = await ask(content.next);
      if (visit.over) return;
      this.change((list) => {
        const known = new Set(list.items.map(keyOf));
        return { ...list, items: [...list.items, ...page.items.filter((item) => !known.has(keyOf(item)))], next: page.next };
      });
    });
  }

  override load(): Promise<void> {
    this.more.clear();
    return super.load();
  }

  override clear(): void {
    this.more.clear();
    super.clear();
  }
}
