import type { ReactNode } from 'react';
import { BottomSheet } from '../ui/bottom-sheet';

interface WordPanelProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title: ReactNode;
  /** What to do with the word: it stays in sight, however long the rest is. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

/**
 * All about one word or phrase, over the page that it stands on: a sheet under the thumb, or a dialog where there is
 * room. A tap on another word beside it goes through to that word.
 */
export function WordPanel(props: WordPanelProps) {
  const wide = matchMedia('(width >= 900px)').matches;
  const place = wide ? 'dialog-desktop' : matchMedia('(width >= 600px)').matches ? 'dialog-tablet' : 'bottom-sheet-mobile';
  return <BottomSheet {...props} floating reaches="[data-word]" data-testid={`dictionary-${place}`} />;
}
