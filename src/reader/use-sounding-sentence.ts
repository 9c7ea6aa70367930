import { useMemo, useSyncExternalStore } from 'react';
import { isPlaybackPlaying } from '../audio/app-audio-player';
import { playableSentences } from './playable-sentences';
import type { ReaderModel } from './reader-model';
import type { ReaderSession } from './reader-session';

/** The id of the sentence that sounds at this moment. */
export function useSoundingSentence(session: ReaderSession, model: ReaderModel): string | null {
  const { player } = session;
  const sentences = useMemo(() => playableSentences(model), [model]);
  return useSyncExternalStore(player.state.subscribe, () => {
    const state = player.state.get();
    const { owner, sourceId } = player.claim.get();
    if (owner !== 'page' || !isPlaybackPlaying(state)) return null;
    const sounding = sentences.find(
      ({ page, start, end }) => start <= state.position && state.position < end && session.pageAudioSourceId(page) === sourceId,
    );
    return sounding?.sentence.sentenceId ?? null;
  });
}
