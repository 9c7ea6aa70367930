import { useEffect, useState } from 'react';
import { BusyLine } from '../ui/busy-line';
import { IconButton } from '../ui/button';
import { useDialogPlace } from '../ui/dialog-place';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { useStore } from '../ui/use-store';
import { AccountSwitch, RequestedAccount } from './account-switch';
import { useText } from './formats';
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
  const { target, viewer, environment } = request;
  // The page stays when a link asks for another account, or the tab for the own one. Its state must not.
  return <StatisticsOf key={[target, viewer, environment].join('|')} needs={needs} request={request} />;
}

function StatisticsOf({ needs, request }: StatisticsTabPageProps) {
  const { sharing, statistics } = useText();
  const [viewer] = useState(() => new StatisticsTabPageState(needs, request));
  const { content, requested, selectedAccount, loadingLists } = useStore(viewer.state);
  const [sharingSheet, show] = useDialogPlace();
  useEffect(() => {
    void viewer.loadSharingLists();
    return viewer.watchWordbookStore();
  }, [viewer]);
  const openSharingSheet = () =>
    show((frame) => <StatisticsSharingSheet {...frame} viewer={viewer} serviceTime={needs.serviceTime} />);
  return (
    <MainTabPageFrame
      tab="statistics"
      title={statistics.title}
      actions={
        <IconButton icon="people" label={sharing.title} data-testid="statistics-sharing-manage" onClick={openSharingSheet} />
      }
    >
      <BusyLine top busy={loadingLists} />
      <PullToRefresh onRefresh={() => viewer.refreshStatisticsTab()} />
      {requested === 'settled' ? (
        <>
          <AccountSwitch viewer={viewer} />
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
