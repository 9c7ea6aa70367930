import type { Observable } from '../base/store';
import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';

export type SupportChatUnreadBannerResult = 'cancelled' | 'dismissed' | 'openedSupport';

export interface UnreadBannerConditions {
  /** Whether there are still unread answers and the open page allows the banner. */
  readonly stillEligible: () => boolean;
  /** Tells when that may have changed. */
  readonly gate: Pick<Observable<unknown>, 'subscribe'>;
  readonly lifecycle: Lifecycle;
  /** Milliseconds until it goes by itself. */
  readonly shownForMs: number;
  readonly onShown: () => void;
  readonly onResult: (result: SupportChatUnreadBannerResult) => void;
}

/** Ends the banner when it no longer applies, the app is out of sight, or it was there long enough. Returns what stops that. */
export function watchUnreadBanner({ stillEligible, gate, lifecycle, shownForMs, onShown, onResult }: UnreadBannerConditions) {
  const check = () => {
    if (!stillEligible()) onResult('cancelled');
  };
  if (!stillEligible()) {
    onResult('cancelled');
    return () => undefined;
  }
  onShown();
  const timer = setTimeout(onResult, shownForMs, 'dismissed');
  const ends = [gate.subscribe(check), whenLifecycle(lifecycle, ['hidden', 'paused', 'detached'], () => onResult('cancelled'))];
  return () => {
    clearTimeout(timer);
    ends.forEach((end) => end());
  };
}
