import { errorKind } from '../base/errors';
import { delay, firstLook } from '../base/timing';
import { supportsHomeWidgets } from '../foundation/home-widgets';
import { logWarn } from '../foundation/logger';
import type { HomeWidgetParts } from './home-widgets';

/** Keeps the widgets in step with the user who is signed in. Returns the function that clears them when that user leaves. */
export function openHomeWidgets(parts: HomeWidgetParts): () => Promise<void> {
  const { core } = parts;
  if (core.userId === null || !supportsHomeWidgets(core.platform)) return async () => undefined;
  let takeBack: (() => Promise<void>) | null = null;
  const follow = async () => {
    const { followHomeWidgets } = await import('./home-widgets');
    return (takeBack ??= followHomeWidgets(parts));
  };
  const begin = async () => {
    await delay(firstLook, core.session);
    if (!core.session.aborted) await follow();
  };
  begin().catch((error: unknown) => logWarn('LearningWidget', `sync_failed type=${errorKind(error)}`));
  // Also for a user who leaves at once: the home screen may hold something from earlier.
  return async () => (await follow())();
}
