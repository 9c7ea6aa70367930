import { errorKind } from '../base/errors';
import type { Platform } from '../platform/platform';
import { logWarn } from './logger';

export const widgetChannel = 'com.quenmarsh.fennostrada/learning_widgets';

/** Whether the home screen of this device can show what a child has learned. */
export const supportsHomeWidgets = ({ device }: Pick<Platform, 'device'>): boolean =>
  device.operatingSystem.toLowerCase() === 'android';

/** Removes a user's statistics from the home screen. Never fails. */
export async function clearWidgetGrants(platform: Pick<Platform, 'device' | 'host'>): Promise<void> {
  if (!supportsHomeWidgets(platform)) return;
  await platform.host
    .invoke(widgetChannel, 'clear')
    .catch((error: unknown) => logWarn('LearningWidget', `clear_failed type=${errorKind(error)}`));
}
