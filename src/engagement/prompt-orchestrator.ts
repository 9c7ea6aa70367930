import { ArgumentError, errorKind } from '../base/errors';
import type { Observable } from '../base/store';
import { withTimeout } from '../base/timing';
import { logInfo } from '../foundation/logger';
import { evaluatePromptGate, type PromptId, type PromptMoment, type PromptPresentability } from './prompt-gate';

export type PromptTrigger =
  | { readonly kind: 'app.session.changed' }
  /** `away`: milliseconds in the background. */
  | { readonly kind: 'app.lifecycle.foregroundResumed'; readonly away: number }
  | { readonly kind: 'support_chat.safe_route_ready' };

export type PromptOutcome = 'acknowledged' | 'openedDetail' | 'dismissed' | 'ineligible';

export interface PromptCandidate {
  /** Names what is shown: the same isn't shown twice at once. */
  readonly key: string;
  /** Resolves when it has gone from the screen. */
  readonly present: () => Promise<PromptOutcome>;
}

export interface PromptProvider {
  readonly id: PromptId;
  readonly triggers: readonly PromptTrigger['kind'][];
  /** Waits for a good moment for as long as it takes. Other providers give up until the next trigger. */
  readonly blocking: boolean;
  /** Milliseconds until it counts as having nothing to show. */
  readonly patience: number;
  readonly evaluate: (cycle: PromptCycle) => Promise<PromptCandidate | null>;
}

type PromptCycleStatus =
  | 'presented'
  | 'noCandidate'
  | 'duplicateInFlight'
  | 'cooldown'
  | 'surfaceBusy'
  | 'hostNotReady'
  | 'routeTimeout'
  | 'cancelledByBackground'
  | 'cancelledBySessionChange'
  | 'failed';

/** Handles one trigger. It ends with something shown, or with the reason why not. */
export class PromptCycle {
  readonly trigger: PromptTrigger;
  readonly ended: Promise<void>;
  #end: () => void = () => undefined;
  #status: PromptCycleStatus | null = null;
  /** True once something is shown: from then on the cycle can't be given up. */
  presenting = false;

  constructor(trigger: PromptTrigger) {
    this.trigger = trigger;
    this.ended = new Promise((end) => (this.#end = end));
  }

  /** Why it was given up; null while it goes on. */
  get status(): PromptCycleStatus | null {
    return this.#status;
  }

  cancel(status: PromptCycleStatus): void {
    if (this.presenting || this.#status) return;
    this.#status = status;
    this.#end();
  }
}

/** After something was shown, nothing else comes up for this long, in milliseconds. */
const cooldown = 60_000;
const hostPatience = 10_000;

export interface PromptOrchestratorParts {
  /** The most important first. */
  readonly providers: readonly PromptProvider[];
  /** Read again for every decision; its listeners hear of every change. */
  readonly moment: Observable<PromptMoment>;
  readonly session: AbortSignal;
}

/** Decides what comes up by itself: one thing at a time, the most important first, at a good moment. */
export class PromptOrchestrator {
  readonly #parts: PromptOrchestratorParts;
  readonly #cycles = new Set<PromptCycle>();
  readonly #keys = new Set<string>();
  /** Resolves when what is shown now has gone. */
  #surface: Promise<void> | null = null;
  #shownAt = -Infinity;

  constructor(parts: PromptOrchestratorParts) {
    const ids = parts.providers.map(({ id }) => id);
    const repeated = ids.find((id, index) => ids.indexOf(id) !== index);
    // Two providers with one name would follow the same rules, even for different prompts.
    if (repeated) throw new ArgumentError('providers', 'duplicate providerId', repeated);
    this.#parts = parts;
    parts.session.addEventListener('abort', () => this.cancel('cancelledBySessionChange'));
  }

  cancel(status: 'cancelledByBackground' | 'cancelledBySessionChange'): void {
    for (const cycle of this.#cycles) cycle.cancel(status);
  }

  async runPromptCycle(trigger: PromptTrigger): Promise<PromptCycleStatus> {
    const cycle = new PromptCycle(trigger);
    if (this.#parts.session.aborted) cycle.cancel('cancelledBySessionChange');
    this.#cycles.add(cycle);
    const status = await this.#run(cycle);
    this.#cycles.delete(cycle);
    log(cycle, 'prompt_cycle_finished', `status=${status}`);
    return status;
  }

  async #run(cycle: PromptCycle): Promise<PromptCycleStatus> {
    const asked = this.#parts.providers.filter(({ triggers }) => triggers.includes(cycle.trigger.kind));
    const evaluations = asked.map((provider) => ({ provider, candidate: evaluate(provider, cycle) }));
    for (const { provider, candidate } of evaluations) {
      const found = await Promise.race([candidate, cycle.ended]);
      if (cycle.status) return cycle.status;
      if (found) return this.#showOnce(cycle, provider, found);
    }
    return 'noCandidate';
  }

  async #showOnce(cycle: PromptCycle, provider: PromptProvider, candidate: PromptCandidate): Promise<PromptCycleStatus> {
    if (this.#keys.has(candidate.key)) return 'duplicateInFlight';
    this.#keys.add(candidate.key);
    try {
      return await this.#show(cycle, provider, candidate);
    } finally {
      this.#keys.delete(candidate.key);
    }
  }

  async #show(cycle: PromptCycle, provider: PromptProvider, candidate: PromptCandidate): Promise<PromptCycleStatus> {
    for (;;) {
      const hindrance = await this.#waitForHost(cycle, provider);
      if (hindrance) return hindrance;
      if (cycle.status) return cycle.status;
      if (evaluatePromptGate(provider.id, this.#parts.moment.get()) !== 'ready') continue;
      if (!provider.blocking && performance.now() - this.#shownAt < cooldown) return 'cooldown';
      if (!this.#surface) return this.#present(cycle, provider, candidate);
      if (!provider.blocking) return 'surfaceBusy';
      await Promise.race([this.#surface, cycle.ended]);
    }
  }

  /** Gives the reason when it is given up, else null as soon as the moment is good. */
  #waitForHost(cycle: PromptCycle, { id, blocking }: PromptProvider): Promise<PromptCycleStatus | null> {
    const { moment } = this.#parts;
    return new Promise((resolve) => {
      let seen: PromptPresentability = 'hostNotReady';
      const done = (status: PromptCycleStatus | null) => {
        clearTimeout(timer);
        stop();
        resolve(status);
      };
      const look = () => {
        seen = evaluatePromptGate(id, moment.get());
        if (cycle.status || seen === 'ready') done(cycle.status);
      };
      const stop = moment.subscribe(look);
      const timer = blocking
        ? undefined
        : setTimeout(() => done(seen === 'routeNotSafe' ? 'routeTimeout' : 'hostNotReady'), hostPatience);
      void cycle.ended.then(look);
      look();
    });
  }

  async #present(cycle: PromptCycle, { id }: PromptProvider, { key, present }: PromptCandidate): Promise<PromptCycleStatus> {
    cycle.presenting = true;
    log(cycle, 'prompt_presented', `providerId=${id} candidateKey=${key}`);
    const showing = present();
    this.#surface = showing.then(
      () => undefined,
      () => undefined,
    );
    try {
      const outcome = await showing;
      log(cycle, 'prompt_outcome', `providerId=${id} outcome=${outcome}`);
      if (outcome !== 'ineligible') this.#shownAt = performance.now();
      return 'presented';
    } catch (error) {
      log(cycle, 'prompt_presenter_failed', `providerId=${id} errorCode=${errorKind(error)}`);
      return 'failed';
    } finally {
      this.#surface = null;
    }
  }
}

/** A provider that fails or takes too long has nothing to show. */
async function evaluate({ id, patience, evaluate: ask }: PromptProvider, cycle: PromptCycle): Promise<PromptCandidate | null> {
  try {
    return await withTimeout(ask(cycle), patience);
  } catch (error) {
    log(cycle, 'prompt_provider_failed', `providerId=${id} errorCode=${errorKind(error)}`);
    return null;
  }
}

function log({ trigger }: PromptCycle, event: string, details: string): void {
  logInfo('ForegroundPrompt', `${event} trigger=${trigger.kind} ${details}`);
}
