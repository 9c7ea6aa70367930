import { ArgumentError, errorKind } from '../base/errors';
import type { Observable } from '../base/store';
import { ageOf, isTimeout, withTimeout } from '../base/timing';
import { logInfo } from '../foundation/logger';
import { evaluatePromptGate, type PromptId, type PromptMoment, type PromptPresentability } from './prompt-gate';

export type PromptTrigger =
  | { readonly kind: 'app.session.changed' }
  /** `away`: milliseconds in the background. */
  | { readonly kind: 'app.lifecycle.foregroundResumed'; readonly away: number }
  | { readonly kind: 'support_chat.safe_route_ready' };

type PromptOutcomeType = 'acknowledged' | 'openedDetail' | 'dismissed' | 'ineligible';

export interface PromptOutcome {
  readonly type: PromptOutcomeType;
  /** Whether the device has noted that it was shown. */
  readonly receiptCommitted: boolean;
}

export interface PromptCandidate {
  /** Names what is shown: the same isn't shown twice at once. */
  readonly key: string;
  /** Resolves when it has gone from the screen. */
  readonly present: () => Promise<PromptOutcome>;
}

type PromptPriorityBand = 'blocking' | 'important' | 'optional';

export interface PromptProvider {
  readonly id: PromptId;
  readonly triggers: readonly PromptTrigger['kind'][];
  /** `blocking` waits for a good moment for as long as it takes. Other providers give up until the next trigger. */
  readonly priority: readonly [band: PromptPriorityBand, place: number];
  /** Milliseconds until it counts as having nothing to show. */
  readonly evaluationMs: number;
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

/** How a cycle can end before it has done anything about its trigger. */
const unconsumed: readonly PromptCycleStatus[] = ['hostNotReady', 'cancelledBySessionChange', 'cancelledByBackground'];

/** Handles one trigger. It ends with something shown, or with the reason why not. */
export class PromptCycle {
  readonly id: number;
  readonly trigger: PromptTrigger;
  readonly ended: Promise<void>;
  #end: () => void = () => undefined;
  #status: PromptCycleStatus | null = null;
  /** True once something is shown: from then on the cycle can't be given up. */
  presenting = false;

  constructor(id: number, trigger: PromptTrigger) {
    this.id = id;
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
  /** What is shown now; `gone` resolves when it has left the screen. */
  #surface: { readonly holder: string; readonly gone: Promise<void> } | null = null;
  #count = 0;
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
    const cycle = new PromptCycle(++this.#count, trigger);
    if (this.#parts.session.aborted) cycle.cancel('cancelledBySessionChange');
    this.#cycles.add(cycle);
    const status = await this.#run(cycle);
    this.#cycles.delete(cycle);
    log(cycle, 'prompt_cycle_finished', { status, triggersConsumed: !unconsumed.includes(status) });
    return status;
  }

  async #run(cycle: PromptCycle): Promise<PromptCycleStatus> {
    const asked = this.#parts.providers.filter(({ triggers }) => triggers.includes(cycle.trigger.kind));
    log(cycle, 'prompt_cycle_started', { providerIds: asked.map(({ id }) => id).join(',') });
    const evaluations = asked.map((provider) => ({ provider, candidate: evaluate(provider, cycle) }));
    for (const { provider, candidate } of evaluations) {
      const found = await Promise.race([candidate, cycle.ended]);
      if (cycle.status) return cycle.status;
      if (found) return this.#showOnce(cycle, provider, found);
    }
    return 'noCandidate';
  }

  async #showOnce(cycle: PromptCycle, provider: PromptProvider, candidate: PromptCandidate): Promise<PromptCycleStatus> {
    const { id: providerId, priority } = provider;
    const { key: candidateKey } = candidate;
    log(cycle, 'prompt_candidate_selected', { providerId, candidateKey, priority: priority.join(':') });
    if (this.#keys.has(candidateKey)) return 'duplicateInFlight';
    this.#keys.add(candidateKey);
    try {
      return await this.#show(cycle, provider, candidate);
    } finally {
      this.#keys.delete(candidateKey);
    }
  }

  async #show(cycle: PromptCycle, provider: PromptProvider, candidate: PromptCandidate): Promise<PromptCycleStatus> {
    const blocking = isBlocking(provider);
    for (;;) {
      const hindrance = await this.#waitForHost(cycle, provider);
      if (hindrance) return hindrance;
      if (cycle.status) return cycle.status;
      if (evaluatePromptGate(provider.id, this.#parts.moment.get()) !== 'ready') continue;
      if (!blocking && ageOf(this.#shownAt) < cooldown) return 'cooldown';
      if (!this.#surface) return this.#present(cycle, provider, candidate);
      if (!blocking) return 'surfaceBusy';
      const { holder, gone } = this.#surface;
      log(cycle, 'prompt_waiting_for_surface', { providerId: provider.id, candidateKey: candidate.key, holder });
      await Promise.race([gone, cycle.ended]);
    }
  }

  /** Gives the reason when it is given up, else null as soon as the moment is good. */
  #waitForHost(cycle: PromptCycle, provider: PromptProvider): Promise<PromptCycleStatus | null> {
    const { moment } = this.#parts;
    const { id } = provider;
    return new Promise((resolve) => {
      let seen: PromptPresentability = evaluatePromptGate(id, moment.get());
      if (seen !== 'ready' && !cycle.status) log(cycle, 'prompt_waiting_for_host', { providerId: id, reason: seen });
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
      const timer = isBlocking(provider)
        ? undefined
        : setTimeout(() => done(seen === 'routeNotSafe' ? 'routeTimeout' : 'hostNotReady'), hostPatience);
      void cycle.ended.then(look);
      look();
    });
  }

  async #present(cycle: PromptCycle, provider: PromptProvider, { key, present }: PromptCandidate): Promise<PromptCycleStatus> {
    const shown = { providerId: provider.id, candidateKey: key };
    cycle.presenting = true;
    log(cycle, 'prompt_presented', shown);
    const showing = present();
    const gone = showing.then(
      () => undefined,
      () => undefined,
    );
    this.#surface = { holder: `prompt:${provider.id}`, gone };
    try {
      const { type: outcome, receiptCommitted } = await showing;
      if (outcome !== 'ineligible') this.#shownAt = Date.now();
      log(cycle, 'prompt_outcome', { ...shown, outcome, receiptCommitted });
      return 'presented';
    } catch (error) {
      log(cycle, 'prompt_presenter_failed', { ...shown, errorCode: errorKind(error) });
      return 'failed';
    } finally {
      this.#surface = null;
    }
  }
}

const isBlocking = ({ priority: [band] }: PromptProvider): boolean => band === 'blocking';

/** A provider that fails or takes too long has nothing to show. */
async function evaluate(
  { id, evaluationMs, evaluate: ask }: PromptProvider,
  cycle: PromptCycle,
): Promise<PromptCandidate | null> {
  const begun = performance.now();
  const tell = (result: 'candidate' | 'none' | 'timeout' | 'error') => {
    const durationMs = Math.floor(performance.now() - begun);
    log(cycle, 'prompt_provider_evaluated', { providerId: id, result, durationMs });
  };
  try {
    const candidate = await withTimeout(ask(cycle), evaluationMs);
    tell(candidate ? 'candidate' : 'none');
    return candidate;
  } catch (error) {
    const late = isTimeout(error);
    if (!late) log(cycle, 'prompt_provider_failed', { providerId: id, errorCode: errorKind(error) });
    tell(late ? 'timeout' : 'error');
    return null;
  }
}

/** One line for each step, to find out why something came up, or didn't. */
function log({ id, trigger }: PromptCycle, event: string, details: Readonly<Record<string, string | number | boolean>>): void {
  const fields = Object.entries({ appId: 'fennostrada', cycleId: id, triggerIds: trigger.kind, ...details });
  logInfo('ForegroundPrompt', `${event} {${fields.map(([name, value]) => `${name}: ${value}`).join(', ')}}`);
}
