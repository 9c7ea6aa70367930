import type { Core } from '../foundation/core';
import type { Room } from '../ui/room';
import { AudioActivitySyncQueue } from './audio-activity-queue';

export interface AudioRoom extends Room {
  readonly activity: AudioActivitySyncQueue;
}

export function openAudio(core: Core): AudioRoom {
  const activity = new AudioActivitySyncQueue(core);
  return { activity, sayGoodbye: () => activity.sendAll() };
}
