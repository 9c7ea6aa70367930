import { useContext, useEffect } from 'react';
import type { Store } from '../base/store';
import { isKeyboardShown } from '../support-chat/above-keyboard';
import type { SupportChatRoom } from '../support-chat/open-support-chat';
import { SupportUnreadBanner } from '../support-chat/support-unread-banner';
import { useOpenSupport } from '../support-chat/use-open-support';
import { OpenDialogs } from '../ui/modal';
import { useStore } from '../ui/use-store';
import type { AppUpdateService } from './app-update-service';
import type { ForegroundPromptCoordinator, ScreenState } from './foreground-prompt-coordinator';
import type { SupportUnreadPromptProvider } from './support-prompt';
import { UpdateDialogPlace } from './update-dialog';

interface NewsAboveProps {
  readonly updates: AppUpdateService;
  readonly prompts: ForegroundPromptCoordinator;
  readonly support: SupportChatRoom;
  /** Of the page on top. */
  readonly location: string;
}

/** What comes up by itself, over the open page. */
export function NewsAbove({ updates, prompts, support, location }: NewsAboveProps) {
  useScreenWatch(prompts.screen, location);
  return (
    <>
      <SupportBannerPlace provider={prompts.support} support={support} />
      <UpdateDialogPlace updates={updates} />
    </>
  );
}

interface SupportBannerPlaceProps {
  readonly provider: SupportUnreadPromptProvider;
  readonly support: SupportChatRoom;
}

function SupportBannerPlace({ provider, support }: SupportBannerPlaceProps) {
  const banner = useStore(provider.banner);
  const openSupport = useOpenSupport(support);
  return (
    <SupportUnreadBanner
      conditions={
        banner && {
          ...banner,
          onResult(result) {
            // The first result counts.
            const isFirst = provider.banner.get() === banner;
            banner.onResult(result);
            if (isFirst && result === 'openedSupport') void openSupport();
          },
        }
      }
    />
  );
}

/** Keeps `screen` in step with what the user sees and does. */
function useScreenWatch(screen: Store<ScreenState | null>, location: string): void {
  const dialogs = useContext(OpenDialogs);
  useEffect(() => {
    const end = new AbortController();
    const look = () => screen.set({ location, dialogOpen: (dialogs?.get().length ?? 0) > 0, writing: isWriting() });
    for (const event of ['focusin', 'focusout']) document.addEventListener(event, look, { signal: end.signal });
    window.visualViewport?.addEventListener('resize', look, { signal: end.signal });
    const stop = dialogs?.subscribe(look);
    look();
    return () => {
      end.abort();
      stop?.();
    };
  }, [screen, location, dialogs]);
  useEffect(() => () => screen.set(null), [screen]);
}

/** On phones a field keeps the focus when the keyboard has gone. */
function isWriting(): boolean {
  if (matchMedia('(pointer: coarse)').matches) return isKeyboardShown();
  return document.activeElement?.matches('textarea, [contenteditable], input:not([type=checkbox], [type=radio])') ?? false;
}
