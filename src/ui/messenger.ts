import { Store, type Observable } from '../base/store';

interface MessageOptions {
  /** In milliseconds. */
  readonly duration?: number;
  readonly tone?: 'plain' | 'success' | 'error';
  readonly action?: { readonly label: string; readonly run: () => void };
  /** Takes the place of the message that shows now, and of those that wait. */
  readonly replace?: boolean;
}

export interface Message extends Omit<MessageOptions, 'replace'> {
  readonly text: string;
}

/** Short messages at the lower edge, one at a time. They outlive the page that sent them. */
export class Messenger {
  readonly #current = new Store<Message | null>(null);
  #waiting: readonly Message[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  get current(): Observable<Message | null> {
    return this.#current;
  }

  readonly showSnackMessage = (text: string, { replace = false, ...options }: MessageOptions = {}): void => {
    const message = { text, ...options };
    // What has worked after all doesn't wait behind the news that it failed.
    if (replace || (message.tone === 'success' && this.#current.get()?.tone === 'error')) {
      this.#waiting = [];
      this.#show(message);
    } else if (!this.#current.get()) {
      this.#show(message);
    } else if (![this.#current.get(), ...this.#waiting].some((other) => other?.text === text && !other.action)) {
      this.#waiting = [...this.#waiting, message];
    }
  };

  /** For messages that take a moment to read, such as confirmations and failures. */
  readonly showToast = (text: string, options?: MessageOptions): void => {
    this.showSnackMessage(text, { duration: 4000, ...options });
  };

  readonly dismiss = (): void => {
    clearTimeout(this.#timer);
    const [next, ...waiting] = this.#waiting;
    this.#waiting = waiting;
    if (next) this.#show(next);
    else this.#current.set(null);
  };

  #show(message: Message): void {
    clearTimeout(this.#timer);
    this.#current.set(message);
    this.#timer = setTimeout(this.dismiss, message.duration ?? 2000);
  }
}
