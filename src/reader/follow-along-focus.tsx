import { useEffect } from 'react';
import { textsOf } from '../l10n/use-text';
import { useStore } from '../ui/use-store';
import { FollowAlongControls, FollowAlongStatusLine, type FollowAlongControlsProps } from './follow-along-controls';
import styles from './follow-along-focus.module.css';
import { PagePicture } from './page-picture';
import type { PlayableSentence } from './playable-sentences';
import { pageImageUrl, type ReaderMedia } from './reader-media';
import type { ReaderPage } from './reader-model';
import { ReaderTimedSegmentRow, type ReaderDisplay, type SentenceActions } from './sentence-row';

const { useText } = textsOf('reader');

interface FollowAlongFocusViewProps extends SentenceActions {
  readonly controls: FollowAlongControlsProps;
  readonly focus: PlayableSentence;
  readonly pages: readonly ReaderPage[];
  readonly media: ReaderMedia;
  readonly display: ReaderDisplay;
  readonly locale: string;
}

/** One picture and one sentence: all that matters while a child listens and repeats. */
export function FollowAlongFocusView({ controls, focus, pages, media, display, locale, ...actions }: FollowAlongFocusViewProps) {
  const text = useText();
  const { page, pageIndex, sentence } = focus;
  const next = pages[pageIndex + 1];
  const nextPicture = useStore(media.urls, (urls) => (next ? pageImageUrl(next, urls) : ''));
  // Only one page is drawn here: without this the next one would turn up without its picture.
  useEffect(() => {
    if (nextPicture) new Image().src = nextPicture;
  }, [nextPicture]);
  return (
    <div className={styles.focus} data-session={controls.state.session} data-testid="reader-follow-along-focus">
      <fieldset
        className={styles.toolbar}
        aria-label={text.reader.storyReadAlong}
        data-testid="reader-follow-along-focus-toolbar"
      >
        <FollowAlongControls {...controls} />
        <FollowAlongStatusLine {...controls} />
      </fieldset>
      <div className={styles.picture} data-testid="reader-follow-along-focus-image">
        <PagePicture key={page.pageNumber} page={page} media={media} className={styles.frame}>
          <span className={styles.position} data-testid="reader-follow-along-focus-page-position">
            {page.pageNumber} / {pages.length}
          </span>
        </PagePicture>
      </div>
      <div className={styles.panel} data-testid="reader-follow-along-focus-sentence-panel">
        <div key={sentence.sentenceId} className={styles.sentence} data-testid={`follow-along-focus-${sentence.sentenceId}`}>
          <ReaderTimedSegmentRow
            {...{ page, sentence, display, locale }}
            highlighted
            icon={controls.state.session === 'waiting' ? 'microphone' : 'sound'}
            {...actions}
          />
        </div>
      </div>
    </div>
  );
}
