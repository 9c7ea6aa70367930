import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
import type { AppAudioPlayer } from '../audio/app-audio-player';
import type { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { MediaRevisionChangedException, type MediaSigner } from '../books/media-signer';
import type { Lifecycle } from '../platform/lifecycle';
import { FollowAlong, type FollowAlongOptions } from './follow-along';
import type { FollowAlongService } from './follow-along-service';
import { PageAudio } from './page-audio';
import { isPlayable, playableSentences } from './playable-sentences';
import type { ReaderDocuments } from './reader-documents';
import { ReaderMedia } from './reader-media';
import { indexOfPageNumber, type ReaderModel, type ReaderPage, type ReaderSentence } from './reader-model';

export interface ReaderServices {
  readonly documents: ReaderDocuments;
  readonly contentLocale: ContentLocalePreference;
  readonly signer: MediaSigner;
  readonly followAlong: FollowAlongService;
  readonly audioActivity: AudioActivitySyncQueue;
  readonly lifecycle: Lifecycle;
  readonly fetchPicture: (address: string) => void;
  readonly report: (error: unknown, context: string) => void;
}

export interface ReaderSessionOptions extends Pick<FollowAlongOptions, 'sentenceInView' | 'onProgress' | 'onCannotPlay'> {
  readonly bookKey: string;
  readonly player: AppAudioPlayer;
  readonly firstPage: number;
}

export type ReaderContent =
  | { readonly status: 'loading' }
  | { readonly status: 'failed'; readonly error: unknown }
  | { readonly status: 'ready'; readonly model: ReaderModel };

/** One open book: its content, its media, its voice, and which page is looked at. */
export class ReaderSession {
  readonly media: ReaderMedia;
  readonly followAlong: FollowAlong;
  readonly #services: ReaderServices;
  readonly #options: ReaderSessionOptions;
  readonly #audio: PageAudio;
  readonly #content = new Store<ReaderContent>({ status: 'loading' });
  readonly #pageIndex = new Store(0);
  readonly #loads = new Visits();
  readonly #ends: readonly (() => void)[];
  #localeKey: string;
  #pageToOpen: number;
  #active = true;
  #outdatedRevision = 0;

  constructor(services: ReaderServices, options: ReaderSessionOptions) {
    const { bookKey, player } = options;
    const { report, signer, fetchPicture, contentLocale, lifecycle } = services;
    this.#services = services;
    this.#options = options;
    this.#pageToOpen = options.firstPage;
    this.#localeKey = contentLocale.contentLocaleKey(bookKey);
    this.media = new ReaderMedia({
      signer,
      bookKey,
      report,
      fetchPicture,
      onRevisionChanged: (model) => this.#revisionChanged(model),
    });
    this.#audio = new PageAudio({
      player,
      sourceId: (page) => this.pageAudioSourceId(page),
      address: (page, fresh) => this.media.audioUrl(page, fresh),
    });
    this.followAlong = new FollowAlong({
      ...options,
      report,
      audio: this.#audio,
      service: services.followAlong,
      readingSession: () => services.audioActivity.readingSession(),
      onSentence: ({ pageIndex }) => this.#lookAt(pageIndex),
    });
    this.#ends = [
      contentLocale.state.subscribe(() => this.#localeChanged()),
      lifecycle.subscribe(() => this.#lifecycleChanged()),
    ];
    this.media.watch(true);
    void this.load();
    void this.followAlong.loadProgress();
  }

  get content(): Observable<ReaderContent> {
    return this.#content;
  }

  get pageIndex(): Observable<number> {
    return this.#pageIndex;
  }

  pageAudioSourceId({ pageNumber }: ReaderPage): string {
    const content = this.#content.get();
    const revision = content.status === 'ready' ? content.model.revisionId : 0;
    return `fennostrada:reader:${encodeURIComponent(this.#options.bookKey)}:${revision}:page:${pageNumber}`;
  }

  async load(): Promise<void> {
    const visit = this.#loads.begin();
    this.#content.set({ status: 'loading' });
    this.followAlong.setContent(null);
    try {
      const model = await this.#services.documents.load(this.#options.bookKey);
      if (visit.over) return;
      if (model.annotationFallbackError) this.#services.report(model.annotationFallbackError, '解析阅读提示时，已回退普通正文');
      const index = indexOfPageNumber(model, this.#pageToOpen);
      if (model.pages.length > 0) await this.media.open(model, index);
      if (visit.over) return;
      this.#pageIndex.set(index);
      this.#content.set({ status: 'ready', model });
      this.followAlong.setContent(model);
      const page = model.pages[index];
      if (page) this.#getReady(page);
    } catch (error) {
      if (!visit.over) this.#content.set({ status: 'failed', error });
    }
  }

  /** The child has scrolled: these pages are in view, and this one is being read. */
  pageInView(index: number, first: number, last: number): void {
    this.media.show(Math.min(index, first), Math.max(index, last));
    const content = this.#content.get();
    const page = content.status === 'ready' ? content.model.pages[index] : undefined;
    if (!page || index === this.#pageIndex.get()) return;
    this.followAlong.pause();
    this.#getReady(page);
    this.#pageIndex.set(index);
  }

  playSentence(page: ReaderPage, sentence: ReaderSentence): void {
    const content = this.#content.get();
    if (content.status !== 'ready' || !isPlayable(sentence)) return;
    const { revisionId } = content.model;
    if (revisionId > 0) {
      this.#services.audioActivity.recordAudioTap({
        bookKey: this.#options.bookKey,
        revisionId,
        contentId: sentence.sentenceId,
        kind: 'ORIGINAL',
        entry: 'READER',
      });
    }
    this.followAlong.pause();
    const what = playableSentences(content.model).find((candidate) => candidate.page === page && candidate.sentence === sentence);
    if (what) this.#audio.play(what, { failed: this.#options.onCannotPlay });
  }

  /** Whether the reader is the part of the book that is shown. */
  setActive(active: boolean): void {
    if (this.#active === active) return;
    this.#active = active;
    if (!active) {
      this.followAlong.suspend();
      this.#audio.pause();
    }
    this.#lifecycleChanged();
  }

  dispose(): void {
    this.#loads.end();
    for (const end of this.#ends) end();
    this.followAlong.dispose();
    this.#audio.dispose();
    this.media.watch(false);
    this.media.close();
  }

  #getReady(page: ReaderPage): void {
    // Nobody asked for sound yet: whoever taps a sentence hears of what is wrong.
    this.#audio.getReady(page).catch((error: unknown) => this.#services.report(error, '预备页面音频时'));
  }

  #lookAt(index: number): void {
    this.media.show(index, index);
    this.#pageIndex.set(index);
  }

  #lifecycleChanged(): void {
    const resumed = this.#services.lifecycle.get() === 'resumed';
    this.media.watch(resumed && this.#active);
    if (resumed) return;
    this.followAlong.pause();
    this.#audio.pause();
  }

  #localeChanged(): void {
    const key = this.#services.contentLocale.contentLocaleKey(this.#options.bookKey);
    if (key === this.#localeKey) return;
    this.#localeKey = key;
    this.followAlong.pause();
    this.#reload();
  }

  #revisionChanged({ revisionId }: ReaderModel): void {
    this.#services.signer.clearMediaSigner();
    if (revisionId === this.#outdatedRevision) {
      // The service goes on giving an edition that it calls outdated: asking for ever would not end that.
      this.#loads.end();
      this.#content.set({ status: 'failed', error: new MediaRevisionChangedException() });
      return;
    }
    this.#outdatedRevision = revisionId;
    this.followAlong.stop({ reportEnded: false });
    this.#reload();
  }

  /** Opens the book again where it is open now. */
  #reload(): void {
    const content = this.#content.get();
    const page = content.status === 'ready' ? content.model.pages[this.#pageIndex.get()] : undefined;
    if (page) this.#pageToOpen = page.pageNumber;
    this.#audio.pause();
    void this.load();
  }
}
