import { useLayoutEffect, useRef, useState } from 'react';
import { useText } from '../l10n/use-text';
import { classes } from './classes';
import styles from './pull-to-refresh.module.css';
import { Spinner } from './spinner';
import { SpokenOnly } from './spoken-only';
import { usePullDown } from './use-pull-down';

interface PullToRefreshProps {
  /** It shows its failures itself. */
  readonly onRefresh: () => Promise<unknown>;
}

/** How far a finger pulls until the list asks for news, in pixels. */
const enough = 72;

/** Refreshes the page when the user pulls it down. Place it before the content. */
export function PullToRefresh({ onRefresh }: PullToRefreshProps) {
  const text = useText();
  const sign = useRef<HTMLDivElement>(null);
  const page = useRef<HTMLElement>(null);
  const [busy, setBusy] = useState(false);
  const show = (way: number) => {
    sign.current?.style.setProperty('translate', `-50% ${way}px`);
    sign.current?.style.setProperty('opacity', String(way / enough));
  };

  useLayoutEffect(() => {
    page.current = sign.current?.closest('main') ?? null;
  }, []);
  usePullDown(page, !busy, {
    // The further the finger pulls, the less the sign follows.
    move: (way) => show((2 * enough * way) / (way + 2 * enough)),
    end(way) {
      sign.current?.removeAttribute('style');
      if (way < enough) return;
      setBusy(true);
      const done = () => setBusy(false);
      void onRefresh().then(done, done);
    },
  });

  return (
    <div ref={sign} className={classes(styles.sign, busy && styles.busy)}>
      <Spinner size={24} />
      <output>{busy && <SpokenOnly>{text.shell.loading}</SpokenOnly>}</output>
    </div>
  );
}
