import { AudioPlaybackController } from '../audio/audio-playback-controller';
import { createAppAudioSource, isSameAudioSource } from '../audio/audio-source';
import type { AppAudioPlaybackState } from '../audio/playback-state';
import { StateError } from '../base/errors';
import type { Observable } from '../base/store';
import { Visits } from '../base/visits';
import type { AudioDevice } from '../platform/audio-backend';
import type { SupportChatAttachment } from './messages';

/** One player for all voice messages: the next one takes the place of the last. */
export class SupportVoicePlayer {
  readonly #player: AudioPlaybackController;
  readonly #load: (attachment: SupportChatAttachment) => Promise<Blob>;
  /** Where each recording can be played from. */
  readonly #addresses = new Map<string, string>();
  readonly #forgotten = new Set<string>();
  readonly #visits = new Visits();

  constructor(device: AudioDevice, load: (attachment: SupportChatAttachment) => Promise<Blob>) {
    this.#player = new AudioPlaybackController(device);
    this.#load = load;
  }

  get state(): Observable<AppAudioPlaybackState> {
    return this.#player.state;
  }

  /** Fails when it can't be heard. */
  async toggleVoicePlayback(attachment: SupportChatAttachment): Promise<void> {
    const sourceId = voicePlaybackSourceId(attachment);
    const visit = this.#visits.begin();
    if (!this.#addresses.has(sourceId)) {
      const recording = await this.#load(attachment);
      // The guardian has left meanwhile, or wants to hear another one.
      if (visit.over || this.#forgotten.has(sourceId)) return;
      this.#addresses.set(sourceId, URL.createObjectURL(recording));
    }
    const source = createAppAudioSource(this.#addresses.get(sourceId) ?? '', sourceId);
    const { source: current, sourceStatus } = this.state.get();
    if (sourceStatus === 'ready' && isSameAudioSource(current, source)) await this.#player.toggleControllerPlayback();
    else await this.#player.playAudioSource(source);
    if (this.state.get().failure) throw new StateError('The voice message could not be played');
  }

  /** For a guardian who leaves the chat: no other page could stop it. */
  pause(): void {
    this.#visits.end();
    void this.#player.pauseControllerPlayback();
  }

  /** For a recording whose message was taken back. */
  forget(attachment: SupportChatAttachment): void {
    const sourceId = voicePlaybackSourceId(attachment);
    this.#forgotten.add(sourceId);
    if (this.state.get().source?.sourceId === sourceId) void this.#player.stopControllerPlayback();
    URL.revokeObjectURL(this.#addresses.get(sourceId) ?? '');
    this.#addresses.delete(sourceId);
  }

  dispose(): void {
    this.#visits.end();
    this.#player.dispose();
    for (const address of this.#addresses.values()) URL.revokeObjectURL(address);
  }
}

export function voicePlaybackSourceId({ attachmentId, sizeBytes }: SupportChatAttachment): string {
  return `support-attachment:${attachmentId}:${sizeBytes}`;
}
