import { useCallback, useRef } from 'react';
import { AppAudioPlayer } from '../audio/app-audio-player';
import { useText } from '../l10n/use-text';
import type { AudioDevice } from '../platform/audio-backend';
import type { ReaderServices } from '../reader/reader-session';
import { ReaderView, type ReaderHandle } from '../reader/reader-view';
import { PageFrame } from '../ui/page-frame';
import { useLeaveGuard, usePages } from '../ui/pages';
import { useResource } from '../ui/use-resource';

export interface BookLearningServices {
  readonly audioDevice: AudioDevice;
  readonly reader: ReaderServices;
}

interface BookLearningScreenProps {
  readonly services: BookLearningServices;
  readonly bookKey: string;
  readonly section: string | null;
  readonly page: number | null;
}

/** The home of one book: its story, and everything that can be learned from it. */
export function BookLearningScreen({ services, bookKey, page }: BookLearningScreenProps) {
  const text = useText();
  const pages = usePages();
  const reader = useRef<ReaderHandle>(null);
  const { audioDevice } = services;
  const player = useResource(useCallback(() => new AppAudioPlayer(audioDevice), [audioDevice]));
  useLeaveGuard(useCallback(async () => (await reader.current?.confirmLeave()) ?? true, []));
  const showPage = useCallback(
    (pageNumber: number) => pages.replace(`/learn/${encodeURIComponent(bookKey)}?section=reader&page=${pageNumber}`),
    [pages, bookKey],
  );
  return (
    <PageFrame title={text.hub.readBookNote} fixed>
      {player && (
        <ReaderView
          ref={reader}
          services={services.reader}
          bookKey={bookKey}
          player={player}
          active
          firstPage={page ?? 1}
          onPage={showPage}
          onBadge={() => undefined}
        />
      )}
    </PageFrame>
  );
}
