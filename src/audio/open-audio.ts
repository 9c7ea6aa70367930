import { errorKind } from '../base/errors';
import type { Core } from '../foundation/core';
import { logError, logWarn } from '../foundation/logger';
import type { Room } from '../ui/room';
import { AudioActivitySyncQueue } from './audio-activity-queue';

export interface AudioRoom extends Room {
  readonly activity: AudioActivitySyncQueue;
}

export function openAudio({ api, records, platform, apiBaseUrl, flags, userId, session }: Core): AudioRoom {
  const activity = new AudioActivitySyncQueue({
    api,
    loadPreferences: async () => records,
    lifecycle: platform.lifecycle,
    apiBaseUrl,
    canWriteLearningRecords: () => flags().enabled && !flags().readOnly,
    log: { warn: (message) => logWarn('AudioTap', message), error: (message) => logError('AudioTap', message) },
  });
  if (userId !== null) {
    activity.bind(userId).catch((error: unknown) => logError('AudioTap', `音频记录恢复失败：${errorKind(error)}`));
    session.addEventListener('abort', () => void activity.unbind(false));
  }
  return { activity, sayGoodbye: () => activity.flush() };
}
