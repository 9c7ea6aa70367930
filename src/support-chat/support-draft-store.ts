import { SerialQueue } from '../base/serial-queue';
import { Store, type Observable } from '../base/store';
import type { SealedFiles } from './sealed-files';

const fileName = 'support_chat_draft_v2';
const pause = 360;

/** What the guardian has begun to write. It lies on the device, sealed, until it has arrived or its user leaves. */
export class SupportDraftStore {
  readonly #files: SealedFiles;
  readonly #text = new Store('');
  readonly #saving = new SerialQueue();
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The device is read at once, so that no later text is taken for an older draft. */
  readonly #read: Promise<void>;
  /** Taken out of the field to be sent, but not known to have arrived. */
  #onItsWay = '';
  #kept = '';

  constructor(files: SealedFiles) {
    this.#files = files;
    this.#read = this.#restore();
  }

  get text(): Observable<string> {
    return this.#text;
  }

  /** Brings back what was begun. What the guardian comes to write about stands first. */
  async readSupportDraft(initialText = ''): Promise<void> {
    await this.#read;
    if (initialText) this.write(mergePrefillAndDraft(this.#text.get(), initialText));
  }

  write(text: string): void {
    this.#text.set(text);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.keep(), pause);
  }

  /** Saves at once, for a page that the guardian leaves. */
  keep(): void {
    clearTimeout(this.#timer);
    // Never fails for the user: without the device's help the draft lasts until the app is closed.
    void this.#saving.run(() => this.#save()).catch(() => undefined);
  }

  /** Empties the field for the next message. The device keeps the text until it has arrived. */
  take(): string {
    this.#onItsWay = this.#text.get();
    this.#text.set('');
    return this.#onItsWay.trim();
  }

  /** For a text that has arrived or isn't wanted any more. It may have been a draft since the app was closed. */
  async drop(content: string): Promise<void> {
    await this.#read;
    if (this.#onItsWay.trim() === content) this.#onItsWay = '';
    if (this.#text.get().trim() === content) this.#text.set('');
    this.keep();
  }

  /** This text didn't arrive: it stands in the field again, unless something else does. */
  giveBack(content: string): void {
    if (this.#text.get() === '') this.#text.set(content);
    // The next one may be on its way already.
    if (this.#onItsWay.trim() === content) this.#onItsWay = '';
    this.keep();
  }

  async #restore(): Promise<void> {
    const kept = await this.#files.read(fileName);
    if (!kept) return;
    this.#kept = new TextDecoder().decode(kept);
    // Text that was typed while the device was being read comes after the draft.
    this.#text.update((typed) => (typed === '' ? this.#kept : `${this.#kept}\n${typed}`));
  }

  async #save(): Promise<void> {
    const text = this.#text.get().trim() === '' ? this.#onItsWay : this.#text.get();
    if (text === this.#kept) return;
    this.#kept = text;
    if (text.trim() === '') await this.#files.delete((name) => name === fileName);
    else await this.#files.write(fileName, new TextEncoder().encode(text));
  }
}

export function mergePrefillAndDraft(draft: string, initialText: string): string {
  const initial = initialText.trim();
  if (initial === '' || draft.includes(initial)) return draft;
  return `${initial}\n\n${draft.trim() === '' ? '' : draft}`;
}
