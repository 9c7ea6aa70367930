import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { classes } from '../ui/classes';
import { useZoomedWindow } from '../ui/screen';
import { makeWay } from '../ui/screen-edges';
import { ReaderDisplayControls, type ReaderDisplayControlsProps } from './display-controls';
import { FollowAlongControls, FollowAlongStatusLine, type FollowAlongControlsProps } from './follow-along-controls';
import styles from './reader-bar.module.css';

const { useText } = textsOf('reader');

interface ReaderBarProps extends ReaderDisplayControlsProps, FollowAlongControlsProps {
  /** The book is being read aloud: only what belongs to that is there. */
  readonly reading: boolean;
}

/**
 * What can be done with the whole story. It is the same bar before, during and after the book is read aloud, so
 * that the focus stays on the button that was pressed.
 */
export function ReaderBar({ reading, display, hasTranslation, onDisplay, ...followAlong }: ReaderBarProps) {
  const text = useText();
  const floating = useZoomedWindow() && !reading;
  const { session } = followAlong.state;
  const [seen, setSeen] = useState({ session, hasJustEnded: false });
  if (session !== seen.session) setSeen({ session, hasJustEnded: session === 'completed' });
  return (
    <fieldset
      ref={floating ? makeWay : undefined}
      aria-label={reading ? text.reader.storyReadAlong : undefined}
      className={classes(styles.bar, floating && styles.floating)}
      data-testid={reading ? 'reader-follow-along-focus-toolbar' : 'reader-display-controls'}
    >
      {/* At the end of a story other buttons come in the place of "Pause" and "End". */}
      <div className={styles.actions} data-unasked={seen.hasJustEnded} data-testid="reader-display-actions-scroll">
        {!reading && <ReaderDisplayControls {...{ display, hasTranslation, onDisplay }} />}
        <FollowAlongControls {...followAlong} />
      </div>
      <FollowAlongStatusLine {...followAlong} />
    </fieldset>
  );
}
