import { text } from '../base/json';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import { KeptRecord } from './kept-record';
import type { SealedFiles } from './sealed-files';

const pause = 360;

/** The file in which earlier versions kept it. */
const olderName = 'support_chat_draft_v2';

/** What the guardian has begun to write. It lies on the device, sealed, until it is sent or its user leaves. */
export class SupportDraftStore {
  readonly #text = new Store('');
  readonly #record: KeptRecord<string>;
  readonly #files: SealedFiles;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(core: Core, files: SealedFiles) {
    this.#files = files;
    this.#record = new KeptRecord(core, files, {
      key: 'fennostrada_support_draft_v1',
      read: text,
      unsent: false,
      current: () => this.#text.get().trim() && this.#text.get(),
      // Text that was typed while the device was being read comes after the draft.
      restore: (draft) => this.#text.update((typed) => (typed === '' ? draft : `${draft}\n${typed}`)),
    });
  }

  get text(): Observable<string> {
    return this.#text;
  }

  /** Brings back what was begun. Never fails: what can't be read now comes back later. */
  async readSupportDraft(): Promise<void> {
    await this.#record.restore().catch(() => undefined);
    await this.#adoptOlder().catch(() => undefined);
  }

  write(written: string): void {
    this.#text.set(written);
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.keep(), pause);
  }

  /** Saves at once, for a page that the guardian leaves. */
  keep(): void {
    clearTimeout(this.#timer);
    this.#record.save();
  }

  async #adoptOlder(): Promise<void> {
    const draft = await this.#files.read(olderName);
    if (!draft) return;
    this.write([new TextDecoder().decode(draft), this.#text.get()].filter(Boolean).join('\n'));
    await this.#files.delete((name) => name === olderName);
  }
}

/** What the guardian comes to write about stands first. */
export function mergePrefillAndDraft(draft: string, initialText: string): string {
  const initial = initialText.trim();
  if (initial === '' || draft.includes(initial)) return draft;
  return `${initial}\n\n${draft.trim() === '' ? '' : draft}`;
}
