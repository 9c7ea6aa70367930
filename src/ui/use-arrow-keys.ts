import { useState, type FocusEvent, type KeyboardEvent } from 'react';

/** How many places further an arrow key leads. */
type ArrowSteps = Readonly<Partial<Record<'ArrowLeft' | 'ArrowRight' | 'ArrowUp' | 'ArrowDown', number>>>;

/**
 * Makes one tab stop of many buttons, which carry their names as `data-stop`: the one that had the focus last, but
 * `usual` at first and after each change of it. Screen readers keep the arrow keys for themselves: there each button is
 * reached like any other.
 */
export function useArrowKeys<Name extends string>(names: readonly Name[], steps: ArrowSteps, usual = names.at(-1)) {
  const [last, setLast] = useState<{ readonly name?: string | undefined; readonly usual?: Name | undefined }>({});
  const tabStop = (last.usual === usual && names.find((name) => name === last.name)) || usual;

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const place = names.findIndex((name) => name === tabStop);
    const ends = { Home: 0, End: names.length - 1 };
    const step = steps[event.key as keyof ArrowSteps];
    const next = step === undefined ? ends[event.key as keyof typeof ends] : place + step;
    if (next === undefined) return;
    event.preventDefault();
    event.currentTarget.querySelector<HTMLElement>(`[data-stop="${names[next]}"]`)?.focus();
  }

  return {
    tabStop,
    props: { onKeyDown, onFocus: ({ target }: FocusEvent<HTMLElement>) => setLast({ name: target.dataset['stop'], usual }) },
  };
}
