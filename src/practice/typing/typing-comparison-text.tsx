import { signsBefore, signsOf, type Sign } from './comparison';
import styles from './typing-comparison-text.module.css';

interface TypingComparisonTextProps {
  readonly typed: string;
  readonly wanted: string;
  /** What stood there before an input method began to compose: what it adds may still become right. */
  readonly settled: string | null;
  /** Where the next letter goes, or what it replaces; null while no keys arrive. */
  readonly selection: readonly [from: number, to: number] | null;
}

/** What is typed, over what is still to come. */
export function TypingComparisonText({ typed, wanted, settled, selection }: TypingComparisonTextProps) {
  const signs = markedSigns(typed, wanted, settled);
  const [from, to] = selection?.map((place) => Math.min(signsBefore(typed, place), signs.length)) ?? [];
  return (
    <span aria-hidden className={styles.sentence}>
      {runsOf(signs, [from, to]).map(({ start, sign, state }) => (
        <span
          key={start}
          className={styles[state]}
          data-caret={start === to || undefined}
          data-selected={(from !== undefined && to !== undefined && start >= from && start < to) || undefined}
        >
          {sign}
        </span>
      ))}
    </span>
  );
}

interface MarkedSign extends Omit<Sign, 'state'> {
  readonly state: Sign['state'] | 'composed';
}

function markedSigns(typed: string, wanted: string, settled: string | null): readonly MarkedSign[] {
  const before = settled === null ? null : signsOf(settled, wanted);
  return signsOf(typed, wanted).map((marked, index) => {
    const isOld = before === null || (before[index]?.state === 'wrong' && before[index].sign === marked.sign);
    return marked.state === 'wrong' && !isOld ? { ...marked, state: 'composed' } : marked;
  });
}

/** Signs of one kind in a row, cut where the caret stands. An empty one at the end has room for it, too. */
function runsOf(signs: readonly MarkedSign[], cuts: readonly (number | undefined)[]) {
  const runs: (MarkedSign & { readonly start: number })[] = [];
  for (const [start, sign] of signs.entries()) {
    const last = runs.at(-1);
    if (last?.state !== sign.state || cuts.includes(start)) runs.push({ ...sign, start });
    else runs.splice(-1, 1, { ...last, sign: last.sign + sign.sign });
  }
  return [...runs, { start: signs.length, sign: '', state: 'open' as const }];
}
