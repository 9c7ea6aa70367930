import { errorKind, StateError } from '../base/errors';
import { object, readRecord, text } from '../base/json';
import { Store } from '../base/store';
import { ageOf } from '../base/timing';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import type { SupportChatRoom } from '../support-chat/open-support-chat';
import { unreadSnapshotKey, type SupportUnreadSnapshot } from '../support-chat/unread-state';
import type { SupportChatUnreadBannerResult, UnreadBannerConditions } from '../support-chat/watch-unread-banner';
import { evaluatePromptGate } from './prompt-gate';
import type { PromptCandidate, PromptCycle, PromptOrchestratorParts, PromptOutcome, PromptProvider } from './prompt-orchestrator';
import { subjectKey } from './subject-key';

/** How long the same answer isn't announced again. */
const spacing = 30 * 60 * 1000;
const bannerTime = 5_000;

const receiptRecord = object({ revision: text, shownAt: text });

export interface SupportPromptParts {
  readonly core: Core;
  readonly support: Pick<SupportChatRoom, 'refreshUnread' | 'isCurrentUnread' | 'isSupportEntryEnabled'>;
  readonly moment: PromptOrchestratorParts['moment'];
}

/** Tells that support has answered. */
export class SupportUnreadPromptProvider implements PromptProvider {
  readonly id = 'support_chat.unread';
  readonly triggers = ['app.session.changed', 'app.lifecycle.foregroundResumed', 'support_chat.safe_route_ready'] as const;
  readonly priority = ['important', 10] as const;
  readonly evaluationMs = 15_000;
  /** The conditions of the banner on the screen; null while there is none. */
  readonly banner = new Store<UnreadBannerConditions | null>(null);
  readonly #parts: SupportPromptParts;
  readonly #subject: string;
  #deferred = false;

  constructor(parts: SupportPromptParts) {
    this.#parts = parts;
    this.#subject = subjectKey(parts.core) ?? 'anonymous';
  }

  /** Whether there was something to tell at a moment that wasn't good for it. */
  get hasDeferredCandidate(): boolean {
    return this.#deferred;
  }

  readonly evaluate = async (cycle: PromptCycle): Promise<PromptCandidate | null> => {
    const { core, support } = this.#parts;
    const available = () => core.userId !== null && support.isSupportEntryEnabled() && cycle.status === null;
    this.#deferred = false;
    const unread = available() ? await support.refreshUnread({ bypassCache: true }) : null;
    if (!unread || unread.unreadCount === 0 || !available() || !this.#isDue(unreadSnapshotKey(unread))) return null;
    this.#deferred = true;
    const key = `support:fennostrada:${this.#subject}:${unreadSnapshotKey(unread)}`;
    return { key, present: () => this.#present(unread) };
  };

  get #receiptKey(): string {
    return `support_chat.unread_prompt.v1.${JSON.stringify(['fennostrada', this.#subject])}`;
  }

  #isDue(revision: string): boolean {
    const receipt = readRecord(this.#parts.core.preferences.get(this.#receiptKey), receiptRecord);
    // A time that can't be read counts as none.
    return receipt?.revision !== revision || !(ageOf(Date.parse(receipt.shownAt)) < spacing);
  }

  async #present(unread: SupportUnreadSnapshot): Promise<PromptOutcome> {
    const { core, support, moment } = this.#parts;
    let receipt = null as Promise<boolean> | null;
    const result = await new Promise<SupportChatUnreadBannerResult>((onResult) =>
      this.banner.set({
        stillEligible: () =>
          !core.session.aborted && support.isCurrentUnread(unread) && evaluatePromptGate(this.id, moment.get()) === 'ready',
        gate: moment,
        lifecycle: core.platform.lifecycle,
        shownForMs: bannerTime,
        onShown: () => {
          this.#deferred = false;
          receipt = this.#remember(unreadSnapshotKey(unread));
        },
        onResult,
      }),
    );
    this.banner.set(null);
    if (receipt === null) return { type: 'ineligible', receiptCommitted: false };
    return { type: result === 'openedSupport' ? 'openedDetail' : 'dismissed', receiptCommitted: await receipt };
  }

  /** Whether the device has noted it. */
  async #remember(revision: string): Promise<boolean> {
    const receipt = JSON.stringify({ revision, shownAt: new Date().toISOString() });
    try {
      // In memory it holds all the same: the answer isn't announced again at once.
      if (await this.#parts.core.preferences.set(this.#receiptKey, receipt)) return true;
      throw new StateError('Support prompt receipt was not saved');
    } catch (error) {
      logWarn('SupportChat', `prompt_receipt_write_failed type=${errorKind(error)}`);
      return false;
    }
  }
}
