import { Store, type Observable } from '../base/store';
import { delay } from '../base/timing';
import { Visits } from '../base/visits';
import { mediaBatchLimit, type MediaContext, type MediaSigner } from '../books/media-signer';
import type { ReaderModel, ReaderPage } from './reader-model';

const retryAfter = 15_000;
const soonest = 1_000;
/** The longest wait. A wrong clock can make it any length, and a timer with too long a wait runs at once. */
const latest = 3_600_000;

/** A child who turns two pages within this time leafs through the book. */
const leafing = 1_000;
/** For such a child, the pictures of this many further pages are fetched. One at a time, each would hold up the scroll. */
const aheadOfLeafing = 6;

interface ReaderMediaOptions {
  readonly signer: MediaSigner;
  readonly bookKey: string;
  readonly report: (error: unknown, context: string) => void;
  /** Has a picture ready for when it is shown. Ends when it has come, or can't. */
  readonly fetchPicture: (address: string) => Promise<void>;
}

/** Addresses of pictures and recordings by their names in the book. */
type SignedUrls = ReadonlyMap<string, string>;

/** What is needed to show the pages from one to another, the next one if no other is named. */
export function mediaWindowRefs({ pages }: ReaderModel, first: number, last = first + 1): readonly string[] {
  const refs = pages
    .slice(Math.max(0, first), last + 1)
    .flatMap(({ imageAssetRef, audioAssetRef }) => [imageAssetRef, audioAssetRef])
    .filter((ref) => ref !== null);
  // Two pages may share a picture.
  return [...new Set(refs)];
}

export function pageImageUrl({ imageUrl, imageAssetRef }: ReaderPage, urls: SignedUrls): string {
  return imageUrl || (imageAssetRef !== null && urls.get(imageAssetRef)) || '';
}

/** Keeps the addresses around the current page working for as long as the child looks at it. */
export class ReaderMedia {
  readonly #options: ReaderMediaOptions;
  readonly #urls = new Store<SignedUrls>(new Map());
  readonly #watches = new Visits();
  /** Pictures that failed and were signed again: once each, until they have been seen. */
  readonly #failedImages = new Set<string>();
  readonly #pictures = new WeakMap<ReaderPage, Promise<void>>();
  #model: ReaderModel | null = null;
  /** The pages in view, and the last one whose picture is fetched. */
  #window = { first: 0, last: 0, until: 0 };
  #turnedAt = -leafing;
  #leafs = false;
  #watching = false;

  constructor(options: ReaderMediaOptions) {
    this.#options = options;
  }

  get urls(): Observable<SignedUrls> {
    return this.#urls;
  }

  /** Signs the first pages of new content before it is shown, so that it appears with its pictures. */
  async open(model: ReaderModel, index: number): Promise<void> {
    this.close();
    this.#model = model;
    this.#window = { first: index, last: index, until: index + 1 };
    void this.#bring(await this.#sign(mediaWindowRefs(model, index)));
    this.#scheduleMediaRenewal();
  }

  close(): void {
    this.#watches.end();
    this.#model = null;
    this.#failedImages.clear();
    this.#urls.set(new Map());
  }

  /** Call it when other pages come into view. */
  refreshMediaWindow(first: number, last: number): void {
    const before = this.#window;
    if (first === before.first && last === before.last) return;
    // One turn changes what is in view more than once, but its first page only once.
    if (first !== before.first) {
      const now = performance.now();
      this.#leafs = now - this.#turnedAt < leafing;
      this.#turnedAt = now;
    }
    const prepared = before.until >= last + (this.#leafs ? 2 : 1) && before.until <= last + aheadOfLeafing;
    this.#window = { first, last, until: prepared ? before.until : last + (this.#leafs ? aheadOfLeafing : 1) };
    void this.#runMediaRenewal('刷新当前阅读窗口的媒体授权时');
  }

  /** Renews only while the reader is in front and the app on screen. */
  watch(watching: boolean): void {
    if (this.#watching === watching) return;
    this.#watching = watching;
    if (watching) this.renew();
    else this.#watches.end();
  }

  /** Also for when the connection is back. */
  readonly renew = (): void => {
    if (this.#watching) void this.#runMediaRenewal('续签当前阅读窗口媒体时');
  };

  async resolvePageAudioUrl({ audioUrl, audioAssetRef }: ReaderPage, fresh: boolean): Promise<string | null> {
    if (audioUrl || audioAssetRef === null) return audioUrl;
    const urls = await this.#sign([audioAssetRef], fresh);
    return urls?.get(audioAssetRef) ?? null;
  }

  /** Ends when the picture has come, or can't. It is fetched once, however often its address is signed again. */
  pictureOf(page: ReaderPage): Promise<void> {
    const address = pageImageUrl(page, this.#urls.get());
    const picture = this.#pictures.get(page) ?? this.#options.fetchPicture(address);
    if (address) this.#pictures.set(page, picture);
    return picture;
  }

  onImageLoaded(page: ReaderPage): void {
    this.#pictures.set(page, Promise.resolve());
    if (page.imageAssetRef !== null) this.#failedImages.delete(page.imageAssetRef);
  }

  /** Ends when the picture is worth another request: its address may be the same as before. */
  async onImageFailed(page: ReaderPage, url: string): Promise<void> {
    const ref = page.imageAssetRef;
    const model = this.#model;
    if (ref === null || pageImageUrl(page, this.#urls.get()) !== url || this.#failedImages.has(ref)) return delay(retryAfter);
    this.#failedImages.add(ref);
    while (this.#model === model && !(await this.#refreshImageAfterFailure(ref))) await delay(retryAfter);
  }

  async #refreshImageAfterFailure(ref: string): Promise<boolean> {
    try {
      this.#reveal(await this.#sign([ref], true), [ref]);
      this.#scheduleMediaRenewal();
      return true;
    } catch (error) {
      this.#options.report(error, '图片加载失败后刷新短签名时');
      return false;
    }
  }

  #context(model: ReaderModel): MediaContext | null {
    return model.mediaSignPath === null
      ? null
      : { bookKey: this.#options.bookKey, revisionId: model.revisionId, signPath: model.mediaSignPath };
  }

  async #sign(refs: readonly string[], fresh = false): Promise<SignedUrls | null> {
    const model = this.#model;
    const context = model && this.#context(model);
    if (!context || refs.length === 0) return null;
    try {
      const signed = await this.#options.signer.signMedia(refs, context, fresh);
      return this.#model === model ? signed : null;
    } catch (error) {
      // Another edition may be on its way.
      if (this.#model !== model) return null;
      throw error;
    }
  }

  /** The pages in view come first: on a thin line, all pictures at once would come late. */
  async #bring(signed: SignedUrls | null): Promise<void> {
    const [model, window] = [this.#model, this.#window];
    if (!model) return;
    const { first, last } = window;
    this.#reveal(signed, mediaWindowRefs(model, first, last));
    await Promise.all(model.pages.slice(first, last + 1).map((page) => this.pictureOf(page)));
    if (this.#model === model && this.#window === window) this.#reveal(signed, this.#near(model));
  }

  /** A page fetches its picture as soon as it knows the address. So it gets that only when it is near. */
  #reveal(signed: SignedUrls | null, refs: readonly string[]): void {
    const known = this.#urls.get();
    const news = refs.flatMap((ref) => {
      const url = signed?.get(ref);
      return url && known.get(ref) !== url ? [[ref, url] as const] : [];
    });
    if (news.length > 0) this.#urls.set(new Map([...known, ...news]));
  }

  async #runMediaRenewal(context: string): Promise<void> {
    const model = this.#model;
    if (!model) return;
    const visit = this.#watches.begin();
    try {
      const near = this.#near(model);
      // One request for as many pages as it may hold, not one at each.
      const further = mediaWindowRefs(model, this.#window.first - 1, model.pages.length).slice(0, mediaBatchLimit);
      void this.#bring(await this.#sign(this.#timeUntilRenewal(model, near) === 0 ? further : near));
      if (!visit.over) this.#scheduleMediaRenewal();
    } catch (error) {
      this.#options.report(error, context);
      if (!visit.over) this.#after(retryAfter);
    }
  }

  #scheduleMediaRenewal(): void {
    if (!this.#model) return;
    const wait = this.#timeUntilRenewal(this.#model, this.#near(this.#model));
    if (wait !== null) this.#after(Math.min(Math.max(soonest, wait), latest));
  }

  #near(model: ReaderModel): readonly string[] {
    return mediaWindowRefs(model, this.#window.first - 1, this.#window.until);
  }

  #timeUntilRenewal(model: ReaderModel, refs: readonly string[]): number | null {
    const context = this.#context(model);
    return context && this.#options.signer.timeUntilMediaRenewal(refs, context);
  }

  #after(wait: number): void {
    if (!this.#watching) return;
    const visit = this.#watches.begin();
    const timer = setTimeout(this.renew, wait);
    visit.signal.addEventListener('abort', () => clearTimeout(timer));
  }
}
