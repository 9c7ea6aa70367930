import type { Observable } from '../base/store';

/**
 * Where the app stands: `resumed` on screen with the focus, `inactive` on screen without it, `hidden` out
 * of sight, `paused` out of sight for a while, `detached` about to end.
 */
export type LifecycleState = 'resumed' | 'inactive' | 'hidden' | 'paused' | 'detached';

export type Lifecycle = Observable<LifecycleState>;

/** Calls `react` for every change to one of `states`. Returns the function that stops it. */
export function whenLifecycle(
  lifecycle: Lifecycle,
  states: readonly LifecycleState[],
  react: (state: LifecycleState) => void,
): () => void {
  return lifecycle.subscribe(() => {
    const state = lifecycle.get();
    if (states.includes(state)) react(state);
  });
}
