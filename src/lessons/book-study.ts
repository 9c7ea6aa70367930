import { FormatError } from '../base/errors';
import { textIfAny, type JsonObject } from '../base/json';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import type { BookContentService } from '../books/book-content-service';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { MediaRevisionChangedException, type MediaContext, type MediaSigner } from '../books/media-signer';
import type { WordbookStore } from '../words/wordbook-store';
import { learningAudioReader, learningMediaContext } from './learning-audio';
import { parseLearningSections, type LearningItem, type LearningSection } from './learning-items';

export interface BookLearningContent {
  readonly title: string | null;
  readonly learningSections: readonly LearningSection[];
}

export type BookStudyState =
  | { readonly status: 'loading' }
  | { readonly status: 'failed'; readonly error: unknown }
  | { readonly status: 'ready'; readonly content: BookLearningContent };

export interface BookStudyServices {
  readonly content: BookContentService;
  readonly signer: MediaSigner;
  readonly wordbook: WordbookStore;
  readonly report: (error: unknown, context: string) => void;
}

/** As many recordings as are signed in one request. */
const batch = 32;

/** What can be learned from one book: loaded once somebody wants it, and again when its language or edition changes. */
export class BookStudy {
  readonly #services: BookStudyServices;
  readonly #bookKey: string;
  readonly #state = new Store<BookStudyState>({ status: 'loading' });
  readonly #loads = new Visits();
  #localeKey: string;
  #opened = false;
  #media: MediaContext | null = null;
  #outdatedRevision = 0;
  /** Recordings that the browser keeps by now. */
  readonly #fetched = new Set<string>();

  constructor(services: BookStudyServices, bookKey: string) {
    this.#services = services;
    this.#bookKey = bookKey;
    this.#localeKey = this.preference.contentLocaleKey(bookKey);
  }

  get preference(): ContentLocalePreference {
    return this.#services.content.preference;
  }

  get state(): Observable<BookStudyState> {
    return this.#state;
  }

  /** The first call loads; the others find it done or under way. */
  open(): void {
    if (!this.#opened) void this.load();
  }

  /** Loads again whenever the language or the edition of the book has changed, for as long as somebody looks. */
  follow(): () => void {
    const { preference } = this;
    const look = () => {
      const key = preference.contentLocaleKey(this.#bookKey);
      if (key === this.#localeKey) return;
      this.#localeKey = key;
      if (this.#opened) void this.load({ sameVisit: true });
    };
    look();
    return preference.state.subscribe(look);
  }

  async load({ sameVisit = false } = {}): Promise<void> {
    this.#opened = true;
    const visit = this.#loads.begin();
    this.#state.set({ status: 'loading' });
    try {
      const content = await this.#fetch(visit, sameVisit);
      if (!visit.over) this.#state.set({ status: 'ready', content });
    } catch (error) {
      if (!visit.over) this.#state.set({ status: 'failed', error });
    }
  }

  /** Makes the sounds of these items ready, so that a tap is heard at once. A tap that comes sooner signs its own. */
  async prepareAudio(items: readonly LearningItem[]): Promise<void> {
    const media = this.#media;
    if (!media) return;
    const words = items.map(({ pronunciationAudio }) => pronunciationAudio);
    const sentences = items.flatMap(({ source, storyExamples, example }) =>
      [source, ...storyExamples, example].map(({ audio }) => audio),
    );
    const refs = [...new Set([...words, ...sentences].flatMap((audio) => audio?.assetPath ?? []))];
    const signed = [];
    for (let first = 0; first < refs.length; first += batch) {
      signed.push(this.#services.signer.signMedia(refs.slice(first, first + batch), media));
    }
    const urls = (await Promise.allSettled(signed)).flatMap((result) => (result.status === 'fulfilled' ? [...result.value] : []));
    const heads = new Set(words.map((audio) => audio?.assetPath));
    // Words are short, and the first thing that a child taps.
    for (const [ref, url] of urls) {
      if (!heads.has(ref) || this.#fetched.has(url)) continue;
      this.#fetched.add(url);
      fetch(url, { mode: 'no-cors', priority: 'low' }).catch(() => undefined);
    }
  }

  async #fetch(visit: Visit, sameVisit: boolean): Promise<BookLearningContent> {
    const { content, wordbook } = this.#services;
    const bookKey = this.#bookKey;
    // Asked for together with the content. Whatever fails here is tried again below.
    const words = sameVisit ? null : wordbook.refreshBookWordbookState(bookKey).catch(() => null);
    const document = await content.fetchBookContentPath(bookKey, 'learning');
    await words;
    if (wordbook.findWordStateEntry(bookKey)?.revisionId !== document.revisionId)
      await wordbook.refreshBookWordbookState(bookKey);
    if (wordbook.findWordStateEntry(bookKey)?.revisionId !== document.revisionId) {
      throw new FormatError('Learning and wordbook revision mismatch');
    }
    return this.#read(document, visit);
  }

  #read(document: JsonObject, visit: Visit): BookLearningContent {
    const media = learningMediaContext(document);
    const readAudio = learningAudioReader(document, media && ((assetRef, fresh) => this.#sign(assetRef, fresh, media, visit)));
    const content = {
      title: textIfAny(document.title_en) ?? textIfAny(document.title),
      learningSections: parseLearningSections(document, { readAudio, report: this.#services.report }),
    };
    if (!visit.over) this.#media = media;
    return content;
  }

  async #sign(assetRef: string, fresh: boolean, media: MediaContext, visit: Visit): Promise<string> {
    try {
      const url = (await this.#services.signer.signMedia([assetRef], media, fresh)).get(assetRef);
      if (!url) throw new FormatError('媒体签发响应缺少请求的学习音频');
      return url;
    } catch (error) {
      if (error instanceof MediaRevisionChangedException && !visit.over) this.#startOver(media.revisionId, error);
      throw error;
    }
  }

  /** The book has a newer edition than this one. */
  #startOver(revisionId: number, error: unknown): void {
    this.#services.signer.clearMediaSigner();
    if (revisionId === this.#outdatedRevision) {
      // The service goes on giving an edition that it calls outdated: asking for ever would not end that.
      this.#loads.end();
      this.#state.set({ status: 'failed', error });
      return;
    }
    this.#outdatedRevision = revisionId;
    void this.load();
  }
}
