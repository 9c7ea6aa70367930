import { Store, type Observable } from '../base/store';
import type { Texts } from '../l10n/texts';
import type { AudioDevice } from '../platform/audio-backend';
import { AudioPlaybackController } from './audio-playback-controller';
import { createAppAudioSource } from './audio-source';
import type { AppAudioFailureCode, AppAudioPlaybackState } from './playback-state';

/** Who started what is playing: the study items of a book, or its pages. */
export type AppAudioOwner = 'learning' | 'page';

interface AppAudioClaim {
  readonly owner: AppAudioOwner | null;
  readonly sourceId: string | null;
}

const unclaimed: AppAudioClaim = { owner: null, sourceId: null };

/**
 * The player that every screen with sound makes for itself. One voice at a time: a caller that plays claims the
 * player, and callbacks of an earlier claim see that it is no longer theirs.
 */
export class AppAudioPlayer {
  readonly #controller: AudioPlaybackController;
  readonly #claim = new Store<AppAudioClaim>(unclaimed);
  #requestGeneration = 0;

  constructor(device: AudioDevice) {
    this.#controller = new AudioPlaybackController(device);
  }

  get state(): Observable<AppAudioPlaybackState> {
    return this.#controller.state;
  }

  get claim(): Observable<AppAudioClaim> {
    return this.#claim;
  }

  /** Loads without playing. */
  async prepareSource(owner: AppAudioOwner, sourceId: string, runtimeUrl: string, start = 0): Promise<void> {
    const source = this.#take(owner, sourceId, runtimeUrl);
    await this.#controller.loadAudioSource(source, start);
  }

  async playSource(owner: AppAudioOwner, sourceId: string, runtimeUrl: string, start = 0): Promise<void> {
    const source = this.#take(owner, sourceId, runtimeUrl);
    await this.#controller.playAudioSource(source, start);
  }

  pausePlayback(): Promise<void> {
    return this.#controller.pauseControllerPlayback();
  }

  seekPlayback(position: number): Promise<void> {
    return this.#controller.seekControllerPlayback(position);
  }

  togglePlayPause(): Promise<void> {
    return this.#controller.toggleControllerPlayback();
  }

  async stopPlayback(): Promise<void> {
    const generation = ++this.#requestGeneration;
    await this.#controller.stopControllerPlayback();
    // Another part of the page may have claimed the player while it came to a stop.
    if (generation === this.#requestGeneration) this.#claim.set(unclaimed);
  }

  dispose(): void {
    this.#requestGeneration += 1;
    this.#controller.dispose();
  }

  #take(owner: AppAudioOwner, sourceId: string, runtimeUrl: string) {
    this.#requestGeneration += 1;
    const source = createAppAudioSource(runtimeUrl, sourceId);
    this.#claim.set({ owner, sourceId: source.sourceId });
    return source;
  }
}

export function isPlaybackPlaying(state: AppAudioPlaybackState): boolean {
  return state.sourceStatus === 'ready' && state.processingState === 'playing';
}

/** What the user reads about a failure, or null when there is none. */
export function playbackFailureMessage(state: AppAudioPlaybackState, text: Texts<'reader'>): string | null {
  if (!state.failure) return null;
  const messages: Record<AppAudioFailureCode, string> = {
    interrupted: text.reader.audioInterrupted,
    sourceResolution: text.reader.loadAudioFailed,
    sourceLoad: text.reader.loadAudioFailed,
    cache: text.reader.loadAudioFailed,
    playback: text.reader.playAudioFailed,
    sessionConfiguration: text.network.somethingWentWrong,
    unexpected: text.network.somethingWentWrong,
  };
  return messages[state.failure.code];
}
