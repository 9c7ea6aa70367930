import { errorKind } from '../base/errors';
import { looseText } from '../base/json';
import { Store, type Observable } from '../base/store';
import { delay, secondLook } from '../base/timing';
import { ApiRequestError } from '../foundation/api';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { whenLifecycle } from '../platform/lifecycle';
import { thumbnailOf } from '../ui/scaled-picture';
import { downloadAttachmentBytes } from './attachment-download';
import { safeTypeOf, sanitizeFileName } from './attachment-kinds';
import { ChatHistory } from './chat-history';
import { ComposerAttachmentQueue } from './composer-attachment-queue';
import { LiveUpdates } from './live-updates';
import type { SupportChatAttachment, SupportChatMessage } from './messages';
import { OutgoingMessages } from './outgoing-messages';
import { SealedFiles } from './sealed-files';
import { SupportAttachmentCache } from './support-attachment-cache';
import type { SupportConversationApi } from './support-conversation-api';
import { mergePrefillAndDraft, SupportDraftStore } from './support-draft-store';
import { isUnanswered } from './support-error-message';
import type { SupportFeatures } from './support-session';
import { SupportVoicePlayer } from './support-voice-player';
import { Transcripts } from './transcripts';

interface ChatParts {
  readonly core: Core;
  readonly api: SupportConversationApi;
  readonly features: Observable<SupportFeatures>;
  /** Called when the guardian has read everything. */
  readonly read: () => void;
}

/** The conversation behind the chat page. It outlives the page, so that a guardian who comes back finds it at once. */
export class SupportChatPageController {
  readonly history: ChatHistory;
  readonly updates: LiveUpdates;
  readonly outgoing: OutgoingMessages;
  readonly draft: SupportDraftStore;
  /** What stands in the field for the next message: the draft, or a text that failed. */
  readonly written: Observable<string>;
  readonly attachments: SupportAttachmentCache;
  readonly uploads: ComposerAttachmentQueue;
  readonly transcripts: Transcripts;
  readonly voice: SupportVoicePlayer;
  /** Answers that came while the guardian was reading further up. */
  readonly unseen = new Store(0);
  /** Whether the newest messages are in view. Set by the list that shows them. */
  readonly nearLatestEnd = new Store(true);
  /** False while the guardian works in another window beside this one. Set by the page. */
  readonly focused = new Store(true);
  readonly features: Observable<SupportFeatures>;
  readonly #parts: ChatParts;
  #open = false;
  #unread = false;

  constructor(parts: ChatParts) {
    this.#parts = parts;
    const { core, api, features } = parts;
    const { session, platform } = core;
    this.features = features;
    const files = new SealedFiles(core);
    this.draft = new SupportDraftStore(core, files);
    this.attachments = new SupportAttachmentCache({
      files,
      makeThumbnail: thumbnailOf,
      download: (attachment) => this.#insist(() => downloadAttachmentBytes(api.client, attachment)),
    });
    this.voice = new SupportVoicePlayer(platform.audio, (attachment) => this.attachments.loadAttachmentBytes(attachment));
    this.transcripts = new Transcripts(api.client, session);
    this.history = new ChatHistory(api, (message) => message.attachments.forEach((one) => this.#forgetAttachment(one)));
    this.updates = new LiveUpdates({
      history: this.history,
      client: api.client,
      reload: () => this.startSupportChatPage(),
      arrived: (messages) => this.#arrived(messages),
    });
    this.outgoing = new OutgoingMessages({
      core,
      files,
      api,
      newestMessageId: () => this.history.messages[0]?.messageId ?? (this.history.loaded ? '0' : null),
      now: core.serviceTime,
      poll: () => this.#catchUp(),
      isFieldFree: () => this.draft.text.get() === '',
      arrived: (message) => this.history.add([message]),
    });
    this.written = {
      get: () => this.draft.text.get() || (this.outgoing.givenBack?.content ?? ''),
      subscribe: (listener) => {
        const ends = [this.draft.text.subscribe(listener), this.outgoing.pending.subscribe(listener)];
        return () => ends.forEach((end) => end());
      },
    };
    this.uploads = new ComposerAttachmentQueue({
      core,
      files,
      upload: async (file, onSent, signal) => {
        const attachment = await this.#insist(() => api.uploadSupportAttachment(file, onSent, signal));
        // So that the file needn't be fetched to be shown.
        await this.attachments.keep(attachment, file);
        return attachment;
      },
      send: (attachment, again) => this.#sendAttachment(attachment, again),
      discard: (attachmentId) => api.deleteAttachment(attachmentId),
    });
    this.nearLatestEnd.subscribe(() => this.unseen.set(0));
    // What failed for want of a connection is sent when that is back.
    this.updates.live.subscribe(() => {
      if (this.updates.live.get()) void this.sendAll().catch(() => undefined);
    });
    session.addEventListener('abort', () => this.voice.dispose());
  }

  /** For the time in which the page is seen. Returns the function that ends it. */
  enter(): () => void {
    const { lifecycle } = this.#parts.core.platform;
    const stopWatching = [
      whenLifecycle(lifecycle, ['resumed'], () => this.updates.goChatForeground()),
      whenLifecycle(lifecycle, ['paused', 'detached'], () => {
        this.draft.keep();
        this.updates.goChatBackground();
      }),
      this.focused.subscribe(() => {
        if (this.#unread) void this.markConversationRead();
      }),
    ];
    this.#open = true;
    this.updates.goChatForeground();
    void this.startSupportChatPage();
    return () => {
      stopWatching.forEach((stop) => stop());
      this.#open = false;
      this.draft.keep();
      this.voice.pause();
      this.updates.goChatBackground();
    };
  }

  async startSupportChatPage(): Promise<void> {
    await this.history.newest.reload();
    if (!this.history.loaded) return;
    this.#settle(this.history.messages);
    // A stream that was there first may have missed what was written before it; a later one asks by itself.
    if (this.updates.live.get()) void this.updates.pollNewerMessages();
    await this.markConversationRead();
  }

  /** For what the guardian types. A failed text that they change there, or delete, must not be sent as it was. */
  write(written: string): void {
    const { givenBack } = this.outgoing;
    this.draft.write(written);
    if (givenBack) this.outgoing.removePendingMessage(givenBack.localId);
  }

  /** Brings back what was begun. What the guardian comes to write about stands first. */
  async readDraft(initialText = ''): Promise<void> {
    await this.draft.readSupportDraft();
    const before = this.written.get();
    const merged = mergePrefillAndDraft(before, initialText);
    if (merged !== before) this.write(merged);
  }

  /** Sends what stands in the field. Never fails: a text that didn't arrive stays in the list, and in the field if that is free. */
  async sendDraft(): Promise<void> {
    const { givenBack } = this.outgoing;
    const content = this.draft.text.get().trim();
    if (content !== '') {
      const sending = this.outgoing.sendSupportMessage(content);
      this.draft.write('');
      this.draft.keep();
      await sending;
    } else if (givenBack) await this.outgoing.retryPendingMessage(givenBack.localId);
  }

  /** Sends all that support doesn't have yet. Fails when something could not be sent. */
  async sendAll(): Promise<void> {
    // The files have their try whatever becomes of the texts.
    await this.outgoing.sendAll().finally(() => this.uploads.sendAll());
  }

  /** Never fails: the next message or the next visit tells the service again. */
  async markConversationRead(): Promise<void> {
    // Messages that come while the guardian is on another page or in another window count as read when they are back.
    this.#unread = !this.#open || !this.focused.get();
    if (this.#unread) return;
    try {
      await this.#parts.api.postConversationRead();
      this.#parts.read();
    } catch (error) {
      logWarn('SupportChat', `read_failed type=${errorKind(error)}`);
    }
  }

  /** On HarmonyOS pictures come from the system's file picker, which has no camera. */
  get hasCamera(): boolean {
    return this.#parts.core.platform.device.operatingSystem !== 'ohos';
  }

  /** What the operators want every family to know before it writes. */
  get floatingHints(): readonly string[] {
    const hints = this.#parts.core.config.remoteConfigEntry('support.floatingHints') ?? [];
    return hints.map((hint) => looseText(hint).trim()).filter(Boolean);
  }

  async downloadAndShareAttachment(attachment: SupportChatAttachment): Promise<void> {
    const { core, api } = this.#parts;
    const { name } = attachment;
    const file = await downloadAttachmentBytes(api.client, attachment);
    // The file is only saved, whatever its type. Nothing here opens it.
    await core.platform.shareFile(new File([file], sanitizeFileName(name), { type: safeTypeOf(file.type) }), name);
  }

  async #sendAttachment({ attachmentId }: SupportChatAttachment, again: boolean): Promise<void> {
    const isThere = () =>
      this.history.messages.some(({ attachments }) => attachments.some((one) => one.attachmentId === attachmentId));
    // The last try may have arrived, and only its answer got lost.
    if (again && !(await this.#catchUp())) throw new ApiRequestError('connectionError');
    if (isThere()) return;
    try {
      this.history.add([await this.#parts.api.postSupportMessage('', [attachmentId])]);
    } catch (error) {
      await this.#catchUp();
      if (!isThere()) throw error;
    }
  }

  /** Sends a request that got no answer once more, if the connection is back by then. */
  async #insist<T>(send: () => Promise<T>): Promise<T> {
    try {
      return await send();
    } catch (error) {
      if (!isUnanswered(error) || !(await this.#catchUp())) throw error;
      return send();
    }
  }

  /** Fetches new messages. True when the app then has every message that the service had at the time of the call. */
  async #catchUp(): Promise<boolean> {
    return (await Promise.race([this.#fetchNewer(), delay(secondLook)])) === true;
  }

  async #fetchNewer(): Promise<boolean> {
    if (!this.history.loaded) await this.startSupportChatPage();
    if (!this.history.loaded) return false;
    try {
      let newer;
      do {
        newer = await this.history.fetchNewer();
        this.#arrived(newer.fresh);
      } while (newer.more);
      return true;
    } catch {
      this.updates.lostConnection();
      return false;
    }
  }

  #settle(messages: readonly SupportChatMessage[]): void {
    this.outgoing.settle(messages);
    this.uploads.settle(messages);
  }

  #arrived(messages: readonly SupportChatMessage[]): void {
    this.#settle(messages);
    const answers = messages.filter(({ mine }) => !mine).length;
    if (answers === 0) return;
    if (!this.nearLatestEnd.get()) this.unseen.update((unseen) => unseen + answers);
    void this.markConversationRead();
  }

  #forgetAttachment(attachment: SupportChatAttachment): void {
    this.transcripts.forget(attachment.attachmentId);
    this.voice.forget(attachment);
    void this.attachments.evictAttachmentFromCache(attachment.attachmentId);
  }
}
