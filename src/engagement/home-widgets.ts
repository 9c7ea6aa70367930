import { isJsonObject } from '../base/json';
import type { Observable } from '../base/store';
import type { ApiRequest } from '../foundation/api-client';
import { whenLifecycle } from '../platform/lifecycle';
import { WidgetGrantService, type WidgetGrantParts } from './widget-grants';
import { observeWidgets } from './widget-inventory';

export interface HomeWidgetParts extends WidgetGrantParts {
  readonly languageChanges: Pick<Observable<unknown>, 'subscribe'>;
  /** The last request that the service has taken. */
  readonly answered: Observable<ApiRequest | null>;
}

/** Keeps the widgets of the home screen in step with one user. Returns the function that clears them. */
export function followHomeWidgets(parts: HomeWidgetParts): () => Promise<void> {
  const { core, languageChanges, answered } = parts;
  const grants = new WidgetGrantService(parts);
  const refreshWidgetInventory = observeWidgets(core);
  const look = () => {
    void grants.refreshWidgetGrants();
    void refreshWidgetInventory();
  };
  const ends = [
    whenLifecycle(core.platform.lifecycle, ['resumed'], look),
    languageChanges.subscribe(() => void grants.refreshWidgetGrants()),
    answered.subscribe(() => {
      const request = answered.get();
      if (request && isLearningRequest(request)) grants.scheduleWidgetRefresh();
    }),
  ];
  core.session.addEventListener('abort', () => ends.forEach((end) => end()));
  look();
  return () => grants.revokeWidgetGrant();
}

const learning =
  /^\/api\/(v[12]\/learning\/books\/[^/]+\/exercises\/[^/]+\/attempts|v1\/learning\/(wordbook\/sync|audio-taps)|(v2\/)?dictionary\/lookup)$/;

/** Whether the statistics have changed with it. */
export function isLearningRequest({ method, path, body }: ApiRequest): boolean {
  if (method !== 'POST') return false;
  if (learning.test(path) || path.endsWith('/follow-along/completions')) return true;
  return path.endsWith('/dictionary/search') && isJsonObject(body) && (body['learningClick'] ?? null) !== null;
}
