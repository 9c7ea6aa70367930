/**
 * Messages for the user from services that have no screen. While no screen shows messages, the latest one waits for the
 * first that does.
 */
export class RuntimeMessages {
  #presenter: ((text: string) => void) | null = null;
  #pending: string | null = null;

  // Arrow functions, so that each can be handed over as it is.
  readonly showRuntimeMessage = (text: string): void => {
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
