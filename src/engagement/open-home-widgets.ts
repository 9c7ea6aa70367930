import { errorKind } from '../base/errors';
import { delay, firstLook } from '../base/timing';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import type { HomeWidgetParts } from './home-widgets';

/** Whether the home screen of this device can show what a child has learned. */
export const supportsHomeWidgets = ({ platform }: Pick<Core, 'platform'>): boolean =>
  platform.device.operatingSystem.toLowerCase() === 'android';

/** Keeps the widgets in step with the user who is signed in. Returns the function that clears them when that user leaves. */
export function openHomeWidgets(parts: HomeWidgetParts): () => Promise<void> {
  const { core } = parts;
  if (!supportsHomeWidgets(core)) return async () => undefined;
  let takeBack: (() => Promise<void>) | null = null;
  const follow = async () => {
    const { followHomeWidgets } = await import('./home-widgets');
    return (takeBack ??= followHomeWidgets(parts));
  };
  const begin = async () => {
    await delay(firstLook, core.session);
    if (core.session.aborted) return;
    if (core.userId !== null) return follow();
    // The service can end a session before the widgets follow it. Then the home screen would go on showing what a child learned.
    const { clearWidgetGrants } = await import('./home-widgets');
    await clearWidgetGrants(core);
  };
  begin().catch((error: unknown) => logWarn('LearningWidget', `sync_failed type=${errorKind(error)}`));
  // Also for a user who leaves at once: the home screen may hold something from earlier.
  return async () => {
    if (core.userId !== null) await (await follow())();
  };
}
