import type { AppAudioSource } from './audio-source';

export type AppAudioFailureCode =
  | 'interrupted'
  | 'sessionConfiguration'
  | 'sourceResolution'
  | 'sourceLoad'
  | 'cache'
  | 'playback'
  | 'unexpected';

export interface AppAudioFailure {
  readonly code: AppAudioFailureCode;
  /** English, for logs. */
  readonly message: string;
}

type AppAudioSourceStatus = 'none' | 'loading' | 'ready' | 'failed' | 'disposed';

type AppAudioProcessingState = 'idle' | 'buffering' | 'ready' | 'playing' | 'paused' | 'completed';

export interface AppAudioPlaybackState {
  /** The number of the load that this state belongs to. */
  readonly generation: number;
  readonly source: AppAudioSource | null;
  readonly sourceStatus: AppAudioSourceStatus;
  readonly processingState: AppAudioProcessingState;
  /** Milliseconds. */
  readonly position: number;
  readonly duration: number | null;
  /** Whether sound is wanted, even while it still loads. */
  readonly playRequested: boolean;
  readonly failure: AppAudioFailure | null;
}

export const silentPlayback: AppAudioPlaybackState = {
  generation: 0,
  source: null,
  sourceStatus: 'none',
  processingState: 'idle',
  position: 0,
  duration: null,
  playRequested: false,
  failure: null,
};

/** A position that lies inside the recording. */
export function clampPosition(position: number, duration: number | null): number {
  return Math.max(0, duration === null ? position : Math.min(position, duration));
}
