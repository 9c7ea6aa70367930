import { errorKind } from '../base/errors';
import { flag } from '../base/json';
import type { Core } from '../foundation/core';
import { logWarn, stackTraceOf } from '../foundation/logger';
import { Setting } from '../foundation/setting';
import type { ShortSounds } from '../platform/short-sounds';

const files = { right: 'typing_correct', wrong: 'typing_error' };

/** The sounds of right and wrong keys. Where they can't be loaded or played, typing goes on without them. */
export class TypingSoundPlayer {
  readonly on: Setting<boolean>;
  readonly #sounds: ShortSounds;
  /** Empty until all are loaded. */
  #clips: ReadonlyMap<string, () => void> = new Map();
  #asked = false;
  readonly #logged = new Set<string>();

  constructor({ platform, preferences }: Pick<Core, 'platform' | 'preferences'>) {
    this.#sounds = platform.shortSounds;
    this.on = new Setting(preferences, 'fennostrada.original_typing.sound_enabled.v1', flag, true);
  }

  /** Call it in the press that begins the typing. What couldn't be loaded is asked for again. */
  wake(): void {
    this.#asked = true;
    void this.#attempt('asset_load_failed', async () => {
      this.#sounds.wake();
      if (this.#clips.size > 0) return;
      const load = async ([key, file]: readonly [string, string]) =>
        [key, await this.#sounds.load(`/assets/sounds/${file}.mp3`)] as const;
      this.#clips = new Map(await Promise.all(Object.entries(files).map(load)));
    });
  }

  /** Holds until the app is closed when the device can't keep it. */
  async saveTypingSoundPreference(on: boolean): Promise<void> {
    await this.#attempt('preference_save_failed', () => this.on.change(on));
  }

  play(key: keyof typeof files): void {
    if (!this.on.get()) return;
    const clip = this.#clips.get(key);
    if (clip) void this.#attempt('playback_failed', clip);
    // A story that could not be sent can be typed on without such a press.
    else if (!this.#asked) this.wake();
  }

  /** Each kind of failure is logged once: it may come back with every key. */
  async #attempt(failure: string, work: () => void | Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      if (this.#logged.has(failure)) return;
      this.#logged.add(failure);
      logWarn('TypingSound', `${failure} type=${errorKind(error)}`, error, stackTraceOf(error));
    }
  }
}
