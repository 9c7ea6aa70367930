import { errorKind } from '../base/errors';
import { flag } from '../base/json';
import type { Core } from '../foundation/core';
import { logWarn, stackTraceOf } from '../foundation/logger';
import { Setting } from '../foundation/setting';
import type { ShortSounds } from '../platform/short-sounds';

const files = { right: 'typing_correct', wrong: 'typing_error' };

/** The sounds of right and wrong keys. When they can't be loaded, typing goes on without them. */
export class TypingSoundPlayer {
  readonly on: Setting<boolean>;
  readonly #sounds: ShortSounds;
  readonly #clips = new Map<string, () => void>();
  #asked = false;

  constructor({ platform, preferences }: Pick<Core, 'platform' | 'preferences'>) {
    this.#sounds = platform.shortSounds;
    this.on = new Setting(preferences, 'fennostrada.original_typing.sound_enabled.v1', flag, true);
  }

  /** Call it in the press that begins the typing. */
  wake(): void {
    this.#sounds.wake();
    if (this.#asked) return;
    this.#asked = true;
    Promise.all(
      Object.entries(files).map(async ([key, file]) => {
        this.#clips.set(key, await this.#sounds.load(`/assets/sounds/${file}.mp3`));
      }),
    ).catch((error: unknown) => logFailure('asset_load_failed', error));
  }

  /** Holds until the app is closed when the device can't keep it. */
  async saveTypingSoundPreference(on: boolean): Promise<void> {
    await this.on.change(on).catch((error: unknown) => logFailure('preference_save_failed', error));
  }

  play(key: keyof typeof files): void {
    if (!this.on.get()) return;
    const clip = this.#clips.get(key);
    // A story that could not be sent can be typed on without such a press.
    if (clip) clip();
    else this.wake();
  }
}

function logFailure(event: string, error: unknown): void {
  logWarn('TypingSound', `${event} type=${errorKind(error)}`, error, stackTraceOf(error));
}
