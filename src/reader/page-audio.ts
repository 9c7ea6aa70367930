import { Store, type Observable } from '../base/store';
import { delay } from '../base/timing';
import { Visits, type Visit } from '../base/visits';
import { isPlaybackPlaying, type AppAudioPlayer } from '../audio/app-audio-player';
import type { PlayableSentence } from './playable-sentences';
import type { ReaderPage } from './reader-model';

/** Most sentences are heard before this is over: no ring needs to turn for them. */
const noticeable = 250;

/** How long a page must rest before its recording is fetched. */
const settling = 250;

export interface PageAudioOptions {
  readonly player: AppAudioPlayer;
  /** The name of a page's recording, the same however often its address changes. */
  readonly sourceId: (page: ReaderPage) => string;
  /** The address of a page's recording; `fresh` asks for a new signature. */
  readonly address: (page: ReaderPage, fresh: boolean) => Promise<string | null>;
  readonly report: (error: unknown, context: string) => void;
}

export interface SentenceEvents {
  /** Sound can be heard. */
  readonly started?: () => void;
  readonly ended?: () => void;
  /** It can't be played, after a second try with a fresh address. */
  readonly failed: () => void;
}

interface PendingSentenceAudio {
  readonly visit: Visit;
  readonly what: PlayableSentence;
  readonly events: SentenceEvents;
  /** Whether it is past its preparation and the player's news are about it. */
  audible: boolean;
  heard: boolean;
  retried: boolean;
}

/**
 * Plays single sentences out of the recording of their page. The newest request silences the one before, and
 * waits for none: a recording that doesn't arrive must not hold up the next tap.
 */
export class PageAudio {
  readonly #options: PageAudioOptions;
  readonly #requests = new Visits();
  readonly #awaited = new Store<string | null>(null);
  readonly #stopListening: () => void;
  #playing: PendingSentenceAudio | null = null;
  #awaitsRest = false;

  constructor(options: PageAudioOptions) {
    this.#options = options;
    this.#stopListening = options.player.state.subscribe(() => this.#playerChanged());
  }

  /** A page gets ready, and will begin to once it rests. */
  get awaitsRest(): boolean {
    return this.#awaitsRest;
  }

  /** The sentence that keeps a child waiting for its sound. */
  get awaited(): Observable<string | null> {
    return this.#awaited;
  }

  play(what: PlayableSentence, events: SentenceEvents): void {
    const playing: PendingSentenceAudio = {
      visit: this.#requests.begin(),
      what,
      events,
      audible: false,
      heard: false,
      retried: false,
    };
    this.#playing = playing;
    this.#awaitsRest = false;
    this.#awaited.set(null);
    void delay(noticeable, playing.visit.signal).then(() => {
      if (this.#playing === playing && !playing.heard) this.#awaited.set(what.sentence.sentenceId);
    });
    this.#try(playing, what.start, false);
  }

  /** Silences the page, and only the page: a study item that plays goes on. */
  pause(): void {
    this.#requests.end();
    this.#playing = null;
    this.#awaitsRest = false;
    this.#awaited.set(null);
    void this.#pausePlayer();
  }

  /** Another page is looked at: silences the one before, and has this one's recording ready for the first tap. */
  async getReady(page: ReaderPage): Promise<void> {
    // Tapped while its page was still low on the screen, a sentence sounds on as the page moves up.
    if (this.#playing?.what.page === page) return;
    this.pause();
    const visit = this.#requests.begin();
    this.#awaitsRest = true;
    // Whoever leafs through the book passes pages that nobody wants to hear.
    await delay(settling, visit.signal);
    const { player, address, sourceId } = this.#options;
    if (visit.over) return;
    this.#awaitsRest = false;
    if (player.claim.get().owner === 'learning') return;
    const url = await address(page, false);
    if (!visit.over && url) await player.prepareSource('page', sourceId(page), url);
  }

  dispose(): void {
    this.pause();
    this.#stopListening();
  }

  #try(playing: PendingSentenceAudio, from: number, fresh: boolean): void {
    playing.audible = false;
    playing.retried ||= fresh;
    this.#prepareAndPlay(playing, from, fresh).catch((error: unknown) => {
      this.#options.report(error, '串行执行阅读音频操作时');
      this.#failed(playing);
    });
  }

  async #prepareAndPlay(playing: PendingSentenceAudio, from: number, fresh: boolean): Promise<void> {
    const { player, address, sourceId } = this.#options;
    const { visit, what } = playing;
    await this.#pausePlayer(true);
    const url = await address(what.page, fresh);
    if (visit.over) return;
    if (!url) return this.#failed(playing);
    const { source, sourceStatus } = player.state.get();
    const name = sourceId(what.page);
    if (this.#isOurs(what.page) && sourceStatus === 'ready' && source?.runtimeUrl === url) await player.seekPlayback(from);
    else await player.prepareSource('page', name, url, from);
    if (visit.over) return;
    if (player.state.get().failure) return this.#failed(playing);
    playing.audible = true;
    await player.togglePlayPause();
  }

  /** The first failure may be an address that has run out: one more try with a fresh one. */
  #failed(playing: PendingSentenceAudio): void {
    if (playing.visit.over || this.#playing !== playing) return;
    const { position } = this.#options.player.state.get();
    if (!playing.retried) {
      this.#try(playing, playing.heard ? Math.max(position, playing.what.start) : playing.what.start, true);
      return;
    }
    this.#requests.end();
    this.#playing = null;
    this.#awaited.set(null);
    playing.events.failed();
  }

  #playerChanged(): void {
    const playing = this.#playing;
    if (!playing?.audible || playing.visit.over || !this.#isOurs(playing.what.page)) return;
    const state = this.#options.player.state.get();
    if (state.failure) return this.#failed(playing);
    if (isPlaybackPlaying(state) && !playing.heard) {
      playing.heard = true;
      this.#awaited.set(null);
      playing.events.started?.();
    }
    // The last sentence of a page may end a moment after its recording does.
    const over = state.processingState === 'completed' || (isPlaybackPlaying(state) && state.position >= playing.what.end);
    if (!over) return;
    this.#playing = null;
    void this.#pausePlayer();
    playing.events.ended?.();
  }

  #isOurs(page: ReaderPage): boolean {
    const { owner, sourceId } = this.#options.player.claim.get();
    return owner === 'page' && sourceId === this.#options.sourceId(page);
  }

  async #pausePlayer(whoever = false): Promise<void> {
    const { player } = this.#options;
    if (!whoever && player.claim.get().owner !== 'page') return;
    if (player.state.get().playRequested) await player.pausePlayback();
  }
}
