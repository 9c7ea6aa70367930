/*
 * Creates the player and voice of a book and ties their end to useResource. Taps go to the
 * activity queue, and failures to play become toasts.
 */
import { useCallback } from 'react';
import { AppAudioPlayer, playbackFailureMessage } from '../audio/app-audio-player';
import type { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import type { AudioDevice } from '../platform/audio-backend';
import { useMessenger } from '../ui/messenger-view';
import { useResource } from '../ui/use-resource';

/**
 * A getter rather than a hook, so the failure callback below can read the texts at the moment it
 * runs.
 */
const { currentText } = textsOf('reader');

interface BookSound {
  readonly player: AppAudioPlayer;
  /** Plays everything but the story. */
  readonly voice: LearningVoice;
}

/** One player for the whole book, so that only one voice is heard. */
export function useBookSound(device: AudioDevice, activity: AudioActivitySyncQueue): BookSound | null {
  const { showToast } = useMessenger();
  return useResource(
    useCallback(() => {
      // A new device, queue or toast function gives a new callback and with it a new pair.
      const player = new AppAudioPlayer(device);
      const voice = new LearningVoice({
        player,
        recordTap: (event) => activity.recordAudioTap(event),
        onCannotPlay: () =>
          showToast(playbackFailureMessage(player.state.get(), currentText()) ?? currentText().reader.playAudioFailed),
      });
      return {
        player,
        voice,
        dispose() {
          // The voice goes first because it was built on the player.
          voice.dispose();
          player.dispose();
        },
      };
    }, [device, activity, showToast]),
  );
}
