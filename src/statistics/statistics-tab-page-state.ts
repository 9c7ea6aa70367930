import { awaitsConnection } from '../base/loader';
import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
import type { Core } from '../foundation/core';
import { whenLifecycle } from '../platform/lifecycle';
import type { Wordbook } from '../words/wordbook';
import { LearningStatisticsApi, type StatisticsSource } from './learning-statistics-api';
import { StatisticsSharingApi, type StatisticsShareAccount, type StatisticsSharingLists } from './sharing-api';
import { StatisticsContentState } from './statistics-content-state';

export interface StatisticsNeeds extends StatisticsSource, Pick<Core, 'userId' | 'production' | 'serviceTime' | 'platform'> {
  readonly wordbook: Observable<Wordbook>;
}

/** Whose statistics a link wants to show, for whom it was made, and where. */
export interface StatisticsViewerRequest {
  /** `self`, or `shared:` and the id of a share. */
  readonly target: string | null;
  readonly viewer: string | null;
  readonly environment: string | null;
}

interface StatisticsViewerState {
  readonly sharingLists: StatisticsSharingLists;
  readonly loadingLists: boolean;
  readonly listsError: unknown;
  /** Who is shown; null for the user. */
  readonly selectedAccount: StatisticsShareAccount | null;
  readonly content: StatisticsContentState;
  /** The share that was shown has ended. */
  readonly shareUnavailable: boolean;
  /** Whether the account that a link names is still looked for, or can't be shown. */
  readonly requested: 'settled' | 'waiting' | 'failed';
}

/** Whose statistics the page shows: the user's own, or those of an account that shares them. */
export class StatisticsTabPageState {
  readonly sharing: StatisticsSharingApi;
  readonly #needs: StatisticsNeeds;
  readonly #target: string | null;
  readonly #visits = new Visits();
  readonly #state: Store<StatisticsViewerState>;

  constructor(needs: StatisticsNeeds, request: StatisticsViewerRequest) {
    this.#needs = needs;
    this.#target = request.target;
    this.sharing = new StatisticsSharingApi(needs.api);
    this.#state = new Store<StatisticsViewerState>({
      sharingLists: { viewing: [], viewers: [] },
      loadingLists: false,
      listsError: null,
      ...this.#show(null),
      shareUnavailable: false,
      requested: startOf(request, needs),
    });
  }

  get state(): Observable<StatisticsViewerState> {
    return this.#state;
  }

  /** Never fails: what went wrong stands in the state. */
  async loadSharingLists(): Promise<void> {
    const visit = this.#visits.begin();
    this.#update({ loadingLists: true });
    try {
      const lists = await this.sharing.fetchSharingOverview();
      if (visit.over) return;
      this.#update({ listsError: null, shareUnavailable: false });
      this.applySharingLists(lists);
    } catch (listsError) {
      if (!visit.over) this.#update({ listsError, shareUnavailable: false, loadingLists: false });
    }
  }

  /** These are newer than any that are on their way. */
  applySharingLists(sharingLists: StatisticsSharingLists): void {
    this.#visits.end();
    this.#update({ sharingLists, loadingLists: false });
    const { requested, selectedAccount } = this.#state.get();
    const { viewing } = sharingLists;
    if (requested === 'waiting') {
      const [account, ...others] = viewing.filter(({ shareId }) => `shared:${shareId}` === this.#target);
      if (account && others.length === 0) this.selectStatisticsAccount(account);
      else this.#update({ requested: 'failed' });
    } else if (selectedAccount && !viewing.some(({ shareId }) => shareId === selectedAccount.shareId)) {
      this.#update({ ...this.#show(null), shareUnavailable: true });
    }
  }

  selectStatisticsAccount(account: StatisticsShareAccount | null): void {
    const { selectedAccount } = this.#state.get();
    const another = account?.shareId !== selectedAccount?.shareId;
    this.#update({ ...(another && this.#show(account)), requested: 'settled', listsError: null, shareUnavailable: false });
  }

  /** Adds the account that gave this code. */
  async acceptShareCode(code: string): Promise<StatisticsShareAccount> {
    const account = await this.sharing.acceptShareCode(code);
    const { viewing, viewers } = this.#listsWithout(account.shareId);
    this.applySharingLists({ viewing: [...viewing, account], viewers });
    return account;
  }

  /** Ends a share, from whichever side. */
  async removeShare({ shareId }: StatisticsShareAccount): Promise<void> {
    await this.sharing.removeShare(shareId);
    this.applySharingLists(this.#listsWithout(shareId));
  }

  async refreshStatisticsTab(): Promise<void> {
    await this.loadSharingLists();
    await this.#state.get().content.loadStatisticsForWindow();
  }

  /** For figures that are out of date. What failed beside them is asked for again, too. */
  tryAgain(): void {
    const { listsError, content } = this.#state.get();
    if (listsError !== null) void this.loadSharingLists();
    void content.loadStatisticsForWindow();
  }

  /** Keeps the figures up to date while the page is seen. Returns the function that ends it. */
  follow(): () => void {
    const { lifecycle, device } = this.#needs.platform;
    const ends = [
      this.watchWordbookStore(),
      // Days may have passed.
      whenLifecycle(lifecycle, ['resumed'], () => this.tryAgain()),
      device.online.subscribe(() => {
        const { listsError, content } = this.#state.get();
        if (device.online.get() && (listsError !== null || awaitsConnection(content.state.get()))) this.tryAgain();
      }),
    ];
    return () => ends.forEach((end) => end());
  }

  /** Shows the user's own changes once the service has them. Returns the function that ends it. */
  watchWordbookStore(): () => void {
    const { wordbook } = this.#needs;
    let waited = wordbook.get().queue.length > 0;
    return wordbook.subscribe(() => {
      const { queue, notice } = wordbook.get();
      const taken = notice === null || notice === 'devicesMerged';
      if (waited && queue.length === 0 && taken && !this.#state.get().selectedAccount) this.tryAgain();
      waited = queue.length > 0;
    });
  }

  /** Another learner begins with nothing of the one before. */
  #show(selectedAccount: StatisticsShareAccount | null): Pick<StatisticsViewerState, 'selectedAccount' | 'content'> {
    const api = new LearningStatisticsApi(this.#needs, selectedAccount?.shareId);
    return { selectedAccount, content: new StatisticsContentState(api, () => this.#dropUnavailableShare(api.shareId)) };
  }

  #dropUnavailableShare(ended: string | null): void {
    if (ended !== null && this.#state.get().selectedAccount?.shareId === ended) this.applySharingLists(this.#listsWithout(ended));
  }

  #listsWithout(ended: string): StatisticsSharingLists {
    const { viewing, viewers } = this.#state.get().sharingLists;
    const others = ({ shareId }: StatisticsShareAccount) => shareId !== ended;
    return { viewing: viewing.filter(others), viewers: viewers.filter(others) };
  }

  #update(change: Partial<StatisticsViewerState>): void {
    this.#state.update((state) => ({ ...state, ...change }));
  }
}

function startOf(
  { target, viewer, environment }: StatisticsViewerRequest,
  { userId, production }: StatisticsNeeds,
): StatisticsViewerState['requested'] {
  if (target === null) return 'settled';
  if (viewer !== userId || environment !== (production ? 'production' : 'development')) return 'failed';
  return target === 'self' ? 'settled' : 'waiting';
}
