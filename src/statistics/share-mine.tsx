import { useRef, useState } from 'react';
import { useSecondsLeft } from '../auth/seconds-left';
import { Announcement } from '../ui/announcement';
import { Button } from '../ui/button';
import { Checkbox } from '../ui/choice';
import { IconLabel } from '../ui/icon-label';
import { copyCode } from './copy-code';
import { useText } from './formats';
import type { IssuedShareCode } from './sharing-api';
import styles from './sharing-sheet.module.css';
import type { StatisticsTabPageState } from './statistics-tab-page-state';

/** A code that one other account can enter until its time is up. */
export function useShareCode(serviceTime: () => number) {
  const [issued, setIssued] = useState<IssuedShareCode | null>(null);
  const left = useSecondsLeft(() => (issued ? issued.expiresAt - serviceTime() : 0));
  return {
    code: left > 0 ? issued : null,
    left,
    expired: issued !== null && left === 0,
    show: setIssued,
    forget: () => setIssued(null),
  };
}

/** Runs one change at a time. `action` resolves with the message for the user, if there is one. */
export type SharingAction = (action: () => Promise<string | null>) => void;

interface ShareMineProps {
  readonly viewer: StatisticsTabPageState;
  readonly shareCode: ReturnType<typeof useShareCode>;
  readonly busy: boolean;
  readonly run: SharingAction;
}

/** Lets another account see the user's statistics, by a code that works once. */
export function ShareMine({ viewer, shareCode: { code, left, show, forget }, busy, run }: ShareMineProps) {
  const { sharing } = useText();
  const [agreed, setAgreed] = useState(false);
  const shown = useRef<HTMLElement>(null);

  const issue = () =>
    run(async () => {
      show(await viewer.sharing.issueShareCode());
      if (code) {
        await viewer.sharing.revokeShareCode(code);
        void viewer.loadSharingLists();
      }
      return null;
    });
  const revoke = (issued: IssuedShareCode) =>
    run(async () => {
      await viewer.sharing.revokeShareCode(issued);
      forget();
      return sharing.codeCancelled;
    });
  const copy = ({ code: text }: IssuedShareCode) =>
    run(async () => ((await copyCode(text, shown.current)) ? sharing.codeCopied : sharing.holdToCopy));
  return (
    <section className={styles.section}>
      <IconLabel icon="share">{sharing.shareMine}</IconLabel>
      <p>{sharing.scopeNote}</p>
      <Checkbox
        label={sharing.agreeToScope}
        checked={agreed}
        onChange={setAgreed}
        disabled={busy}
        data-testid="statistics-sharing-consent"
      />
      <Announcement>{code?.code.split('').join(' ')}</Announcement>
      {code && (
        <div className={styles.code}>
          <strong ref={shown} data-testid="statistics-sharing-issued-code">
            {formatShareCodeForDisplay(code.code)}
          </strong>
          <p>{sharing.codeRemaining({ remaining: formatCodeCountdown(left) })}</p>
          <Button kind="tonal" size="small" icon="copy" disabled={busy} onClick={() => copy(code)}>
            {sharing.copyCode}
          </Button>
          <Button kind="text" size="small" disabled={busy} onClick={() => revoke(code)}>
            {sharing.cancelCode}
          </Button>
        </div>
      )}
      <Button kind="outlined" wide disabled={busy || !agreed} onClick={issue} data-testid="statistics-sharing-issue">
        {code ? sharing.generateAgain : sharing.generateCode}
      </Button>
    </section>
  );
}

function formatShareCodeForDisplay(code: string): string {
  return code.length === 6 ? `${code.slice(0, 3)} ${code.slice(3)}` : code;
}

function formatCodeCountdown(seconds: number): string {
  const shown = Math.min(600, seconds);
  return `${Math.floor(shown / 60)}:${String(shown % 60).padStart(2, '0')}`;
}
