import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import { ProgressBar } from '../ui/progress-bar';
import { Spinner } from '../ui/spinner';
import { useStore } from '../ui/use-store';
import styles from './attachment-tile.module.css';
import { useChat } from './chat-context';
import type { SupportChatAttachment } from './messages';
import { isCanceled, supportErrorMessage } from './support-error-message';
import { voicePlaybackSourceId } from './support-voice-player';
import type { AttachmentTranscriptState } from './transcripts';

const { useText } = textsOf('support-chat');

export function VoiceMessageTile({ voice }: { readonly voice: SupportChatAttachment }) {
  const text = useText().supportChat;
  const chat = useChat();
  const { showToast } = useMessenger();
  const [preparing, setPreparing] = useState(false);
  const playback = useStore(chat.voice.state, (state) =>
    state.source?.sourceId === voicePlaybackSourceId(voice) ? state : null,
  );
  const transcript = useStore(chat.transcripts.states, (states) => states.get(voice.attachmentId));
  const busy = preparing || playback?.sourceStatus === 'loading' || playback?.processingState === 'buffering';
  const duration = voice.durationMs || playback?.duration || 0;

  async function toggle(): Promise<void> {
    if (preparing) return;
    setPreparing(true);
    try {
      await chat.voice.toggleVoicePlayback(voice);
    } catch (error) {
      if (!isCanceled(error)) showToast(text.playVoiceFailed, { tone: 'error' });
    } finally {
      setPreparing(false);
    }
  }

  return (
    <>
      <button
        type="button"
        className={styles.tile}
        aria-label={`${voice.name} ${formatVoiceClock(duration)} ${text.voice}`}
        aria-pressed={playback?.playRequested ?? false}
        data-testid={[
          'support_voice',
          voice.conversationId,
          voice.messageId,
          voice.attachmentId,
          voice.sizeBytes,
          voice.name,
        ].join('_')}
        onClick={() => void toggle()}
      >
        {busy ? <Spinner size={24} /> : <Icon name={playback?.playRequested ? 'pause' : 'play'} size={24} selected />}
        <span className={styles.texts}>
          <bdi className={styles.name}>{voice.name}</bdi>
          <ProgressBar label={text.voice} value={Math.min(playback?.position ?? 0, duration)} max={duration || 1} />
        </span>
        <span className={styles.note}>{formatVoiceClock(duration)}</span>
      </button>
      {transcript && <Transcript transcript={transcript} />}
    </>
  );
}

function formatVoiceClock(duration: number): string {
  if (duration < 1) return '--:--';
  const seconds = Math.min(Math.floor(duration / 1000), 3599);
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

function Transcript({ transcript }: { readonly transcript: AttachmentTranscriptState }) {
  const text = useText().supportChat;
  const { status } = transcript;
  if (status === 'none' || status === 'unknown') return null;
  const lines = {
    pending: () => text.transcribing,
    success: () => transcript.text?.trim() || text.noSpeech,
    failed: () => {
      const error = transcriptFailure(transcript, text.transcribeTimedOut);
      return error ? text.transcribeFailedBecause({ error }) : text.transcribeFailed;
    },
  };
  return (
    <output className={styles.transcript} data-status={status}>
      {lines[status]()}
    </output>
  );
}

function transcriptFailure({ timedOut, requestError, error }: AttachmentTranscriptState, tookTooLong: string): string {
  if (timedOut) return tookTooLong;
  return (requestError === undefined ? (error ?? '') : supportErrorMessage(requestError)).trim();
}
