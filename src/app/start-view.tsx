import { readUpdateDecision } from '../engagement/release';
import { useText } from '../l10n/use-text';
import { laterPage, StandIn } from '../ui/later-page';
import { LoadingView } from '../ui/spinner';
import { FullPageErrorView } from '../ui/state-views';
import { useReload } from '../ui/use-reload';
import { useStore } from '../ui/use-store';
import type { AppInitializer, StartStage } from './app-initializer';
import { OperatorsFirst } from './operators-first';
import type { Services } from './services';

const RequiredUpdate = laterPage(async () => (await import('../engagement/required-update')).RequiredUpdate, 'engagement');

const noView = () => null;

type Stage = Extract<StartStage, { kind: 'waiting' | 'failed' }>;

interface StartViewProps {
  readonly stage: Stage;
  readonly initializer: AppInitializer;
}

/** A start that takes its time or has failed. The operators come first: maintenance or a required update may be the reason. */
export function StartView({ stage, initializer }: StartViewProps) {
  const services = useStore(initializer.services);
  const view = stage.kind === 'failed' ? <FailureView {...stage} onRetry={() => void initializer.start()} /> : <LoadingView />;
  if (!services) return view;
  return (
    <>
      <OperatorsFirst services={services}>{view}</OperatorsFirst>
      <UpdatePlace services={services} stage={stage} />
    </>
  );
}

interface FailureViewProps {
  readonly reason: Extract<Stage, { kind: 'failed' }>['reason'];
  readonly onRetry: () => void;
}

function FailureView({ reason, onRetry }: FailureViewProps) {
  const { region, shell } = useText();
  const reload = useReload();
  const messages = {
    address: shell.addressNotProtected,
    storage: shell.nothingKept,
    language: region.loadLanguageSettingsFailed,
    service: undefined,
    host: shell.startUnfinished,
    source: shell.unknownSource,
    build: shell.wronglyBuilt,
  };
  const isForGood = reason === 'source' || reason === 'build';
  // A browser that has refused its storage goes on refusing it to the same page, also once its user has allowed it.
  const tryAgain = reason === 'storage' ? reload : onRetry;
  return <FullPageErrorView message={messages[reason]} onRetry={isForGood ? undefined : tryAgain} />;
}

function UpdatePlace({ services, stage }: { readonly services: Services; readonly stage: Stage }) {
  const { config, platform, preferences, rooms } = services;
  useStore(config.remoteConfigNotifier);
  if (!readUpdateDecision(services)?.forced) return null;
  const core = { config, platform, preferences, session: rooms.house.get().session };
  // Without its script the view below has to do. Each attempt asks for it again, and offers the update again, too.
  return (
    <StandIn value={noView}>
      <RequiredUpdate key={stage.kind} core={core} />
    </StandIn>
  );
}
