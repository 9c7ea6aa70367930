import { Store, type Observable } from '../base/store';

interface MessageOptions {
  /** In milliseconds. */
  readonly duration?: number;
  /** An `error` belongs to its page, and is told on no other. */
  readonly tone?: 'plain' | 'success' | 'error';
  readonly action?: { readonly label: string; readonly run: () => void };
  /** Takes the place of the message that shows now, and of those that wait. */
  readonly replace?: boolean;
}

export interface Message extends Omit<MessageOptions, 'replace'> {
  readonly text: string;
}

/** What screens tell their users by. */
export type Messages = Pick<Messenger, 'showSnackMessage' | 'showToast' | 'dropFailures'>;

/** Short messages at the lower edge, one at a time. They outlive the page that sent them, but for its failures. */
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

  /** Lets the message that shows now stay, until the function that this returns is called. */
  readonly hold = (): (() => void) => {
    clearTimeout(this.#timer);
    const held = this.#current.get();
    return () => {
      if (this.#current.get() === held) this.dismiss();
    };
  };

  readonly dismiss = (): void => {
    clearTimeout(this.#timer);
    const [next, ...waiting] = this.#waiting;
    this.#waiting = waiting;
    if (next) this.#show(next);
    else this.#current.set(null);
  };

  /** For when the page has gone that they are about. */
  readonly dropFailures = (): void => {
    this.#waiting = this.#waiting.filter(({ tone }) => tone !== 'error');
    if (this.#current.get()?.tone === 'error') this.dismiss();
  };

  #show(message: Message): void {
    clearTimeout(this.#timer);
    this.#current.set(message);
    this.#timer = setTimeout(this.dismiss, message.duration ?? 2000);
  }
}

/**
 * The messages of one page. What fails there is told only while it is seen, and goes with it: on the next page nobody would
 * know what it is about.
 */
export class PageMessenger implements Messages {
  readonly #app: Messages;
  #seen = false;

  constructor(app: Messages) {
    this.#app = app;
  }

  /** For when the page appears. Returns the function for when it is covered or closed. */
  readonly open = (): (() => void) => {
    this.#seen = true;
    return () => {
      this.#seen = false;
      this.dropFailures();
    };
  };

  readonly showSnackMessage: Messages['showSnackMessage'] = (text, options) => {
    if (this.#seen || options?.tone !== 'error') this.#app.showSnackMessage(text, options);
  };

  readonly showToast: Messages['showToast'] = (text, options) => {
    if (this.#seen || options?.tone !== 'error') this.#app.showToast(text, options);
  };

  readonly dropFailures = (): void => this.#app.dropFailures();
}
