import { useEffect, useState } from 'react';
import { BusyLine } from '../ui/busy-line';
import { IconButton } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { usePages } from '../ui/pages';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import { AccountSwitch, RequestedAccount } from './account-switch';
import { useText } from './formats';
import type { StatisticsShareAccount } from './sharing-api';
import { StatisticsSharingSheet } from './sharing-sheet';
import { SheetPlace } from './sheet-place';
import { StatisticsContent } from './statistics-content';
import { StatisticsTabPageState, type StatisticsNeeds, type StatisticsViewerRequest } from './statistics-tab-page-state';

interface StatisticsTabPageProps {
  readonly needs: StatisticsNeeds;
  readonly request: StatisticsViewerRequest;
}

/** What a child has done, for parents and for the accounts with which they share it. */
export function StatisticsTabPage({ needs, request }: StatisticsTabPageProps) {
  const pages = usePages();
  const asked = [request.target, request.viewer, request.environment].join('|');
  const [shown, show] = useState({ asked, number: 0, chosen: false });
  // The page stays when a link asks for another account, or the tab for the own one. Its state must not.
  if (shown.asked !== asked) show({ asked, number: shown.chosen ? shown.number : shown.number + 1, chosen: false });
  // Once the user has chosen, the link has done its work. It leaves the address, so that it can come again.
  const forgetLink = () => {
    if (request.target === null) return;
    show({ ...shown, chosen: true });
    pages.replace('statistics');
  };
  return <StatisticsOf key={shown.number} {...{ needs, request }} onChosen={forgetLink} />;
}

function StatisticsOf({ needs, request, onChosen }: StatisticsTabPageProps & { readonly onChosen: () => void }) {
  const { sharing, statistics } = useText();
  const [viewer] = useState(() => new StatisticsTabPageState(needs, request));
  const { content, requested, selectedAccount } = useStore(viewer.state);
  const { loading } = useLoaded(viewer.sharingLists);
  const [sharingSheet, show] = useDialogPlace();
  useEffect(() => {
    void viewer.loadSharingLists();
    return viewer.watchWordbookStore();
  }, [viewer]);
  const choose = (account: StatisticsShareAccount | null) => {
    viewer.selectStatisticsAccount(account);
    onChosen();
  };
  const openSharingSheet = () =>
    show((frame) => <StatisticsSharingSheet {...frame} {...{ viewer, onChoose: choose }} serviceTime={needs.serviceTime} />);
  return (
    <MainTabPageFrame
      tab="statistics"
      title={statistics.title}
      actions={
        <IconButton icon="people" label={sharing.title} data-testid="statistics-sharing-manage" onClick={openSharingSheet} />
      }
    >
      <BusyLine top busy={loading} />
      <PullToRefresh onRefresh={() => viewer.refreshStatisticsTab()} />
      {requested === 'settled' ? (
        <>
          <AccountSwitch viewer={viewer} onChoose={choose} />
          {/* Another learner begins with nothing of the one before. */}
          <SheetPlace key={selectedAccount?.shareId ?? 'self'}>
            <StatisticsContent content={content} onRetry={() => viewer.tryAgain()} />
          </SheetPlace>
        </>
      ) : (
        <RequestedAccount viewer={viewer} />
      )}
      {sharingSheet}
    </MainTabPageFrame>
  );
}
