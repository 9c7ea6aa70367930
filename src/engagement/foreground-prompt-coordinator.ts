import { Store, type Observable } from '../base/store';
import { withTimeout } from '../base/timing';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { whenLifecycle } from '../platform/lifecycle';
import type { AppUpdateService } from './app-update-service';
import { evaluatePromptGate, type PromptMoment } from './prompt-gate';
import { PromptOrchestrator, type PromptCandidate, type PromptProvider, type PromptTrigger } from './prompt-orchestrator';
import type { UpdateDecision } from './release';
import { SupportUnreadPromptProvider, type SupportPromptParts } from './support-prompt';

/** A user who was away for less goes on with what they were doing, in milliseconds. */
const longAway = 3 * 60 * 1000;
const configPatience = 10_000;

/** What the screen tells about itself; null while nothing is shown. */
export interface ScreenState {
  readonly location: string;
  readonly dialogOpen: boolean;
  readonly writing: boolean;
}

interface ForegroundPromptParts {
  readonly core: Core;
  readonly updates: AppUpdateService;
  readonly support: SupportPromptParts['support'];
}

/** Notices when there may be something that should come up by itself, and when the moment is good. */
export class ForegroundPromptCoordinator {
  readonly screen = new Store<ScreenState | null>(null);
  readonly support: SupportUnreadPromptProvider;
  readonly #parts: ForegroundPromptParts;
  readonly #moment: Observable<PromptMoment>;
  readonly #orchestrator: PromptOrchestrator;
  #awaySince: number | null = null;
  #supportReady = false;

  constructor(parts: ForegroundPromptParts) {
    this.#parts = parts;
    const { core, updates } = parts;
    this.#moment = { get: () => this.#look(), subscribe: (listener) => this.#watch(listener) };
    this.support = new SupportUnreadPromptProvider({ core, support: parts.support, moment: this.#moment });
    const providers = [forceUpdatePromptProvider(core, updates), this.support, optionalUpdatePromptProvider(core, updates)];
    this.#orchestrator = new PromptOrchestrator({ providers, moment: this.#moment, session: core.session });
  }

  /** Goes on as long as the session does. */
  start(): void {
    const { session, platform } = this.#parts.core;
    if (session.aborted) return;
    const ends = [
      whenLifecycle(platform.lifecycle, ['hidden', 'paused'], () => {
        this.#awaySince ??= Date.now();
        this.#orchestrator.cancel('cancelledByBackground');
      }),
      whenLifecycle(platform.lifecycle, ['resumed'], () => {
        if (this.#awaySince === null) return;
        const away = Date.now() - this.#awaySince;
        this.#awaySince = null;
        this.#trigger({ kind: 'app.lifecycle.foregroundResumed', away });
      }),
      this.#moment.subscribe(() => this.#momentChanged()),
    ];
    session.addEventListener('abort', () => ends.forEach((end) => end()));
    if (['hidden', 'paused'].includes(platform.lifecycle.get())) this.#awaySince = Date.now();
    else this.#trigger({ kind: 'app.session.changed' });
  }

  #trigger(trigger: PromptTrigger): void {
    // A user who opened the app only for a moment has left it again by then.
    setTimeout(() => {
      if (this.#awaySince === null) void this.#orchestrator.runPromptCycle(trigger);
    });
  }

  /** A prompt that came at a bad moment is shown at the next good one. */
  #momentChanged(): void {
    const ready = evaluatePromptGate('support_chat.unread', this.#look()) === 'ready';
    const becameReady = ready && !this.#supportReady;
    this.#supportReady = ready;
    if (becameReady && this.support.hasDeferredCandidate) this.#trigger({ kind: 'support_chat.safe_route_ready' });
  }

  #look(): PromptMoment {
    const { core, updates } = this.#parts;
    const { enabled, supportEntry } = core.flags();
    const screen = this.screen.get();
    return {
      location: screen?.location ?? null,
      signedIn: core.userId !== null && !core.session.aborted,
      dialogOpen: screen?.dialogOpen ?? false,
      writing: screen?.writing ?? false,
      appEnabled: enabled,
      supportEnabled: supportEntry,
      updateForced: updates.decision?.forced ?? false,
    };
  }

  #watch(listener: () => void): () => void {
    const ends = [this.screen.subscribe(listener), this.#parts.core.config.remoteConfigNotifier.subscribe(listener)];
    return () => ends.forEach((end) => end());
  }
}

/** What the operators say now, if they can be asked in time. */
async function loadUpdateDecisionForCycle({ config }: Core, updates: AppUpdateService): Promise<UpdateDecision | null> {
  await withTimeout(config.awaitInitialRemoteConfig(), configPatience).catch(() =>
    logWarn('ForegroundPrompt', 'remote config fetch wait timed out'),
  );
  return updates.decision;
}

const offer = (updates: AppUpdateService, { forced, target }: UpdateDecision): PromptCandidate => ({
  key: `update:${forced ? 'force' : 'optional'}:${target}`,
  async present() {
    // A required update waits until a dialog that the user asked for has closed.
    if (forced) await updates.closed;
    // The operators may have changed their mind while it waited.
    const { decision } = updates;
    const due = decision?.forced === forced && (forced || updates.isOptionalUpdatePromptDue(decision));
    const shown = due && (await updates.performUpdateAction(decision, { unasked: true }));
    return { type: shown ? 'acknowledged' : 'ineligible', receiptCommitted: shown && !forced };
  },
});

function forceUpdatePromptProvider(core: Core, updates: AppUpdateService): PromptProvider {
  return {
    id: 'app.update.force',
    triggers: ['app.session.changed', 'app.lifecycle.foregroundResumed', 'support_chat.safe_route_ready'],
    priority: ['blocking', 0],
    evaluationMs: 20_000,
    async evaluate() {
      const decision = await loadUpdateDecisionForCycle(core, updates);
      return decision?.forced ? offer(updates, decision) : null;
    },
  };
}

function optionalUpdatePromptProvider(core: Core, updates: AppUpdateService): PromptProvider {
  return {
    id: 'app.update.optional',
    triggers: ['app.lifecycle.foregroundResumed'],
    priority: ['optional', 0],
    evaluationMs: 20_000,
    async evaluate({ trigger }) {
      if (trigger.kind !== 'app.lifecycle.foregroundResumed' || trigger.away < longAway) return null;
      const decision = await loadUpdateDecisionForCycle(core, updates);
      return decision && updates.isOptionalUpdatePromptDue(decision) ? offer(updates, decision) : null;
    },
  };
}
