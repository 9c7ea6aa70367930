import { useState, type FocusEvent, type KeyboardEvent } from 'react';
import type { Day } from './calendar';

/** How many days further an arrow leads. */
type ArrowSteps = Readonly<Record<'ArrowLeft' | 'ArrowRight' | 'ArrowUp' | 'ArrowDown', number>>;

/**
 * Makes one tab stop of the buttons of many days, which carry their day as `data-day`. Screen readers keep the arrow
 * keys for themselves: there each button is reached like any other.
 */
export function useArrowKeys(days: readonly { readonly date: Day }[], steps: ArrowSteps) {
  const [last, setLast] = useState<Day>();
  const tabStop = days.some(({ date }) => date === last) ? last : days.at(-1)?.date;

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const place = days.findIndex(({ date }) => date === tabStop);
    const ends = { Home: 0, End: days.length - 1 };
    const next = event.key in steps ? place + steps[event.key as keyof ArrowSteps] : ends[event.key as keyof typeof ends];
    if (next === undefined) return;
    event.preventDefault();
    event.currentTarget.querySelector<HTMLElement>(`[data-day="${days[next]?.date}"]`)?.focus();
  }

  return {
    tabStop,
    props: { onKeyDown, onFocus: ({ target }: FocusEvent<HTMLElement>) => setLast(target.dataset['day']) },
  };
}
