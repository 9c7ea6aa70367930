import { Store, type Observable } from '../base/store';
import { delay } from '../base/timing';
import { Visits, type Visit } from '../base/visits';
import { isPlaybackPlaying, type AppAudioPlayer } from './app-audio-player';
import type { AudioTapEvent } from './audio-activity';

/** A word, an example, a listening exercise: a recording of its own, or a part of one. */
export interface LearningAudioRef {
  /** Names the recording, whatever its address is at the moment. */
  readonly id: string;
  /** Where it can be fetched now. `fresh` asks for a new signature although the old one should still work. */
  readonly address: (fresh: boolean) => Promise<string>;
  /** Its name in the book, when it must be signed before it can be fetched: such an address runs out. */
  readonly assetPath: string | null;
  /** What is told to the service when a child plays it. */
  readonly tapEvent: AudioTapEvent | null;
  /** Where it stands in the recording, in milliseconds; without it the recording is played whole. */
  readonly clip?: { readonly start: number; readonly end: number } | null;
}

export interface LearningVoiceOptions {
  readonly player: AppAudioPlayer;
  readonly recordTap: (event: AudioTapEvent) => void;
  /** Nothing could be heard, after a second try with a fresh address. */
  readonly onCannotPlay: () => void;
}

/** The recording that was pressed last, and how far it has come. */
export interface PressedAudio {
  readonly id: string;
  /** `loading` when it keeps the child waiting. */
  readonly sound: 'starting' | 'loading' | 'playing' | 'silent';
}

/** Most recordings are heard before this is over: no ring needs to turn for them. */
const noticeable = 250;

interface Request {
  readonly visit: Visit;
  readonly audio: LearningAudioRef;
  readonly onHeard: () => void;
  /** While its address is looked for and its recording loaded: the player's news may still be about the last one. */
  busy: boolean;
  heard: boolean;
  renewed: boolean;
}

/** Plays what a finger lands on. The newest press silences all before it, however late their addresses come. */
export class LearningVoice {
  readonly #options: LearningVoiceOptions;
  readonly #requests = new Visits();
  readonly #pressed = new Store<PressedAudio | null>(null);
  readonly #stopListening: () => void;
  #request: Request | null = null;

  constructor(options: LearningVoiceOptions) {
    this.#options = options;
    this.#stopListening = options.player.state.subscribe(() => this.#playerChanged());
  }

  get pressed(): Observable<PressedAudio | null> {
    return this.#pressed;
  }

  /** Plays it from its start, or pauses it, or goes on after a pause. `onHeard` follows when it has come to its end. */
  press(audio: LearningAudioRef, onHeard: () => void = () => undefined): void {
    const { player, recordTap } = this.#options;
    const before = this.#pressed.get();
    if (before?.id === audio.id && before.sound !== 'silent') {
      if (before.sound === 'playing') void player.pausePlayback();
      return;
    }
    if (audio.tapEvent) recordTap(audio.tapEvent);
    // What still sounds, or is about to, must not be heard while the next one loads.
    if (player.claim.get().sourceId !== audio.id) void player.stopPlayback();
    const request = { visit: this.#requests.begin(), audio, onHeard, busy: true, heard: false, renewed: false };
    void this.#play(request, audio.clip?.start ?? 0);
  }

  /** For a part of the page that is left: nothing of it is heard any more. */
  silence(): void {
    if (!this.#request) return;
    this.#requests.end();
    this.#request = null;
    this.#pressed.set(null);
    if (this.#options.player.claim.get().owner === 'learning') void this.#options.player.stopPlayback();
  }

  dispose(): void {
    this.#requests.end();
    this.#stopListening();
  }

  async #play(request: Request, start: number): Promise<void> {
    const { player } = this.#options;
    const { audio, visit, renewed } = request;
    this.#request = request;
    request.busy = true;
    this.#show('starting');
    void delay(noticeable, visit.signal).then(() => this.#request === request && request.busy && this.#show('loading'));
    try {
      const address = await audio.address(renewed);
      if (visit.over) return;
      const { source, sourceStatus, position } = player.state.get();
      const stands = sourceStatus === 'ready' && source?.sourceId === audio.id && source.runtimeUrl === address;
      if (stands && audio.clip && position >= audio.clip.end) await player.seekPlayback(audio.clip.start);
      if (stands) await player.togglePlayPause();
      else await player.playSource('learning', audio.id, address, start);
      if (visit.over) return;
      request.busy = false;
      this.#playerChanged();
    } catch {
      if (!visit.over) this.#giveUp();
    }
  }

  #playerChanged(): void {
    const request = this.#request;
    if (!request || request.busy || request.visit.over) return;
    const state = this.#options.player.state.get();
    if (state.source?.sourceId !== request.audio.id) return this.#show('silent');
    if (state.failure) return this.#failed(request, state.position);
    const playing = isPlaybackPlaying(state);
    request.heard ||= playing;
    this.#show(
      playing ? 'playing' : state.processingState === 'buffering' ? 'loading' : state.playRequested ? 'starting' : 'silent',
    );
    const { end = Infinity } = request.audio.clip ?? {};
    if (playing && state.position >= end) void this.#stopAtEnd(request);
    else if (state.processingState === 'completed' && request.heard) this.#ended(request);
  }

  /** The recording goes on after what was asked for. */
  async #stopAtEnd(request: Request): Promise<void> {
    request.busy = true;
    await this.#options.player.pausePlayback();
    request.busy = false;
    if (request.visit.over) return;
    this.#playerChanged();
    this.#ended(request);
  }

  #ended(request: Request): void {
    request.heard = false;
    request.onHeard();
  }

  /** The first failure may be an address that has run out: one more try with a fresh one. */
  #failed(request: Request, position: number): void {
    if (request.audio.assetPath === null || request.renewed) return this.#giveUp();
    request.renewed = true;
    void this.#play(request, request.heard ? position : (request.audio.clip?.start ?? 0));
  }

  #giveUp(): void {
    this.#requests.end();
    this.#request = null;
    this.#pressed.set(null);
    this.#options.onCannotPlay();
  }

  #show(sound: PressedAudio['sound']): void {
    const id = this.#request?.audio.id;
    const { id: before, sound: beforeSound } = this.#pressed.get() ?? {};
    if (id !== undefined && (id !== before || sound !== beforeSound)) this.#pressed.set({ id, sound });
  }
}
