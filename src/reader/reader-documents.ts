import { ageOf } from '../base/timing';
import type { BookContentService } from '../books/book-content-service';
import type { MediaSigner } from '../books/media-signer';
import { ApiRequestError } from '../foundation/api';
import { mediaWindowRefs, pageImageUrl } from './reader-media';
import { indexOfPageNumber, parseReaderModel, type ReaderModel } from './reader-model';

/** How long a book that was fetched ahead counts as fresh. */
const freshness = 60_000;

/** The number of a page as the address writes it; null for anything else. */
export const pageNumberOf = (page: string | null | undefined) => (/^\d+$/.test(page ?? '') ? Number(page) : null);

interface Fetched {
  readonly model: Promise<ReaderModel>;
  /** When its first picture is on its way. */
  readonly ready: Promise<void>;
  readonly localeKey: string;
  readonly at: number;
}

/** The pages of books, fetched ahead for the one that a child is about to open. */
export class ReaderDocuments {
  readonly #content: BookContentService;
  readonly #signer: MediaSigner;
  readonly #fetchPicture: (address: string) => void;
  readonly #ahead = new Map<string, Fetched>();

  constructor(content: BookContentService, signer: MediaSigner, fetchPicture: (address: string) => void) {
    this.#content = content;
    this.#signer = signer;
    this.#fetchPicture = fetchPicture;
  }

  /** Call it when a finger touches a book. What fails here before that is opened is asked for again by `load`. */
  async fetchAhead(bookKey: string, page?: string | null): Promise<void> {
    const localeKey = this.#content.preference.contentLocaleKey(bookKey);
    const known = this.#ahead.get(bookKey);
    if (known?.localeKey === localeKey && ageOf(known.at) < freshness) return known.ready;
    const model = this.#fetch(bookKey);
    const ready = model.then((found) => this.#signPages(bookKey, found, indexOfPageNumber(found, pageNumberOf(page) ?? 1)));
    ready.catch(() => this.#ahead.delete(bookKey));
    this.#ahead.set(bookKey, { model, ready, localeKey, at: Date.now() });
    await ready;
  }

  /** What was fetched ahead serves once: a second visit asks again, because the book may have changed. */
  async load(bookKey: string): Promise<ReaderModel> {
    const ahead = this.#ahead.get(bookKey);
    this.#ahead.delete(bookKey);
    const fresh = ahead?.localeKey === this.#content.preference.contentLocaleKey(bookKey) && ageOf(ahead.at) < freshness;
    if (!fresh) return this.#fetch(bookKey);
    return ahead.model.catch((error: unknown) => {
      if (error instanceof ApiRequestError && error.kind === 'connectionError') return this.#fetch(bookKey);
      // The child has waited for half a minute, or the service has refused it.
      throw error;
    });
  }

  async #signPages(bookKey: string, model: ReaderModel, index: number): Promise<void> {
    const refs = mediaWindowRefs(model, index);
    if (refs.length === 0 || !model.mediaSignPath) return;
    const { revisionId, mediaSignPath: signPath, pages } = model;
    const urls = await this.#signer.signMedia(refs, { bookKey, revisionId, signPath });
    const page = pages[index];
    if (page) this.#fetchPicture(pageImageUrl(page, urls));
  }

  async #fetch(bookKey: string): Promise<ReaderModel> {
    return parseReaderModel(await this.#content.fetchBookContentPath(bookKey, 'reader'), this.#content.reachable);
  }
}
