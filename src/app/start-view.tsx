import { useState } from 'react';
import { defaultLocaleForRegion } from '../l10n/locale';
import { useText } from '../l10n/use-text';
import { useDocumentLocale } from '../ui/locale-look';
import { Messenger } from '../ui/messenger';
import { MessengerView } from '../ui/messenger-view';
import { FullPageErrorView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { AppInitializer, StartStage } from './app-initializer';
import { AppRoot } from './app-root';

/** Nothing at first, then whatever stands between the user and the app, then the app. */
export function StartView({ initializer }: { readonly initializer: AppInitializer }) {
  const stage = useStore(initializer.stage);
  // No word can be shown before its language is known: a blank page in the app's colour.
  return stage.kind === 'opening' ? null : <StageView stage={stage} initializer={initializer} />;
}

function StageView({ stage, initializer }: { readonly stage: Exclude<StartStage, { kind: 'opening' }>; readonly initializer: AppInitializer }) {
  const { locale } = useText();
  const [messenger] = useState(() => new Messenger());
  useDocumentLocale(locale);
  return (
    <MessengerView messenger={messenger}>
      {stage.kind === 'ready' && <AppRoot services={stage.services} />}
      {stage.kind === 'failed' && <FullPageErrorView onRetry={() => void initializer.start()} />}
      {stage.kind === 'consent' && (
        <button type="button" onClick={() => void initializer.acceptConsent()}>
          {defaultLocaleForRegion(stage.region)}
        </button>
      )}
    </MessengerView>
  );
}
