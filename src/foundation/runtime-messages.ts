import type { Device } from '../platform/device';

/** `ifAsked`: only for a person who waits. What the app asks for by itself fails without a word. */
export type ShowMessage = (text: string, options?: { readonly ifAsked: boolean }) => void;

/**
 * Messages for the user from services that have no screen. While no screen shows messages, the latest one waits for the
 * first that does.
 */
export class RuntimeMessages {
  #presenter: ((text: string) => void) | null = null;
  #pending: string | null = null;
  readonly #device: Pick<Device, 'isTouched'>;

  constructor(device: Pick<Device, 'isTouched'>) {
    this.#device = device;
  }

  // Arrow functions, so that each can be handed over as it is.
  readonly showRuntimeMessage: ShowMessage = (text, { ifAsked } = { ifAsked: false }) => {
    if (ifAsked && !this.#device.isTouched()) return;
    if (this.#presenter) this.#presenter(text);
    else this.#pending = text;
  };

  readonly attachMessagePresenter = (presenter: ((text: string) => void) | null): void => {
    this.#presenter = presenter;
    const text = this.#pending;
    if (!presenter || text === null) return;
    this.#pending = null;
    presenter(text);
  };
}
