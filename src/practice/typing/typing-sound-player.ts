import { flag } from '../../base/json';
import type { Core } from '../../foundation/core';
import { Setting } from '../../foundation/setting';

const files = { right: 'typing_correct', wrong: 'typing_error' };

/** The sounds of right and wrong keys. When they can't be loaded, typing goes on without them. */
export class TypingSoundPlayer {
  readonly on: Setting<boolean>;
  readonly #core: Pick<Core, 'platform' | 'report'>;
  readonly #clips = new Map<string, () => void>();
  #asked = false;

  constructor(core: Pick<Core, 'platform' | 'preferences' | 'report'>) {
    this.#core = core;
    this.on = new Setting(core.preferences, 'fennostrada.original_typing.sound_enabled.v1', flag, true);
  }

  /** Call it in the press that begins the typing. */
  wake(): void {
    const { platform, report } = this.#core;
    platform.shortSounds.wake();
    if (this.#asked) return;
    this.#asked = true;
    Promise.all(
      Object.entries(files).map(async ([key, file]) => {
        this.#clips.set(key, await platform.shortSounds.load(`/assets/sounds/${file}.mp3`));
      }),
    ).catch((error: unknown) => report(error, 'typing_sounds_failed'));
  }

  play(key: keyof typeof files): void {
    if (!this.on.get()) return;
    const clip = this.#clips.get(key);
    // A story that could not be sent can be typed on without such a press.
    if (clip) clip();
    else this.wake();
  }
}
