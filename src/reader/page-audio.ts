import type { AppAudioPlayer } from '../audio/app-audio-player';
import { ClipPlayer, type ClipEvents, type ClipSound } from '../audio/clip-player';
import type { Observable } from '../base/store';
import { delay } from '../base/timing';
import { Visits } from '../base/visits';
import type { PlayableSentence } from './playable-sentences';
import type { ReaderPage } from './reader-model';

/** How long a page must rest before its recording is fetched. */
const settling = 250;

interface PageAudioOptions {
  readonly player: AppAudioPlayer;
  /** The name of a page's recording, the same however often its address changes. */
  readonly sourceId: (page: ReaderPage) => string;
  /** The address of a page's recording; `fresh` asks for a new signature. */
  readonly address: (page: ReaderPage, fresh: boolean) => Promise<string | null>;
  /** Ends when the picture of a page has come, or can't. */
  readonly picture: (page: ReaderPage) => Promise<void>;
}

/** Plays single sentences out of the recording of their page. */
export class PageAudio {
  readonly #options: PageAudioOptions;
  readonly #clips: ClipPlayer;
  readonly #rests = new Visits();
  #awaitsRest = false;

  constructor(options: PageAudioOptions) {
    this.#options = options;
    this.#clips = new ClipPlayer(options.player, 'page');
  }

  /** Whether a page gets its recording ready once it has rested for a moment. */
  get awaitsRest(): boolean {
    return this.#awaitsRest;
  }

  /** The sentence that was asked for last, by its id, and how far it has come. */
  get sound(): Observable<ClipSound | null> {
    return this.#clips.sound;
  }

  playReaderSentence({ page, sentence, start, end }: PlayableSentence, events: ClipEvents): void {
    const { sourceId, address } = this.#options;
    this.#endRest();
    this.#clips.play(
      {
        id: sentence.sentenceId,
        sourceId: sourceId(page),
        address: (fresh) => address(page, fresh),
        start,
        end,
      },
      events,
    );
  }

  /** Silences the page, and only the page: a study item that plays goes on. */
  stopPageAudio(): void {
    this.#endRest();
    this.#clips.silence();
  }

  /** Another page is looked at: silences the one before, and has this one's recording ready for the first tap. */
  async getReady(page: ReaderPage): Promise<void> {
    const { player, address, picture, sourceId } = this.#options;
    // Tapped while its page was still low on the screen, a sentence sounds on as the page moves up.
    if (this.#clips.clip?.sourceId === sourceId(page)) return;
    this.stopPageAudio();
    const visit = this.#rests.begin();
    this.#awaitsRest = true;
    // A child who leafs through the book passes pages that it doesn't want to hear.
    await delay(settling, visit.signal);
    if (visit.over) return;
    this.#awaitsRest = false;
    await picture(page);
    if (visit.over || player.claim.get().owner === 'learning') return;
    const url = await address(page, false);
    if (!visit.over && url) await player.prepareSource('page', sourceId(page), url);
  }

  dispose(): void {
    this.stopPageAudio();
    this.#clips.dispose();
  }

  #endRest(): void {
    this.#rests.end();
    this.#awaitsRest = false;
  }
}
