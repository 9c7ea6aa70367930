import type { BookContentService } from '../books/book-content-service';
import type { MediaSigner } from '../books/media-signer';
import { mediaWindowRefs } from './reader-media';
import { parseReaderModel, type ReaderModel } from './reader-model';

/** How long a book that was fetched ahead counts as fresh. */
const freshness = 60_000;

interface Fetched {
  readonly model: Promise<ReaderModel>;
  readonly localeKey: string;
  readonly at: number;
}

/** The pages of books, fetched ahead for the one that a child is about to open. */
export class ReaderDocuments {
  readonly #content: BookContentService;
  readonly #signer: MediaSigner;
  readonly #ahead = new Map<string, Fetched>();

  constructor(content: BookContentService, signer: MediaSigner) {
    this.#content = content;
    this.#signer = signer;
  }

  /** For the moment in which a finger comes down on a book. Whatever fails here is tried again by `load`. */
  async fetchAhead(bookKey: string): Promise<void> {
    const localeKey = this.#content.preference.contentLocaleKey(bookKey);
    const known = this.#ahead.get(bookKey);
    if (known?.localeKey === localeKey && performance.now() - known.at < freshness) return void (await known.model);
    const model = this.#fetch(bookKey);
    this.#ahead.set(bookKey, { model, localeKey, at: performance.now() });
    model.then((found) => this.#signFirstPages(bookKey, found)).catch(() => this.#ahead.delete(bookKey));
    await model;
  }

  /** What was fetched ahead serves once: a second visit asks again, because the book may have changed. */
  async load(bookKey: string): Promise<ReaderModel> {
    const ahead = this.#ahead.get(bookKey);
    this.#ahead.delete(bookKey);
    const fresh =
      ahead?.localeKey === this.#content.preference.contentLocaleKey(bookKey) && performance.now() - ahead.at < freshness;
    return fresh ? ahead.model.catch(() => this.#fetch(bookKey)) : this.#fetch(bookKey);
  }

  async #signFirstPages(bookKey: string, model: ReaderModel): Promise<void> {
    const refs = mediaWindowRefs(model, 0);
    if (refs.length === 0 || !model.mediaSignPath) return;
    await this.#signer.signMedia(refs, { bookKey, revisionId: model.revisionId, signPath: model.mediaSignPath });
  }

  async #fetch(bookKey: string): Promise<ReaderModel> {
    return parseReaderModel(await this.#content.fetchBookContentPath(bookKey, 'reader'));
  }
}
