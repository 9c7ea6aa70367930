/*
 * Finishes a social sign-in, or another flow begun on the provider's page, when the browser
 * returns with a ticket in the address. An effect first replaces the address, then runs
 * `WebOAuthCompletion` through the `webSignIn` flight, with a spinner on screen meanwhile. Success
 * moves on to the location in the outcome. Failure becomes state, and its message and way back
 * fill the error view. The functions at the end turn error codes into localised texts.
 */
import { useEffect, useRef, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import type { Location } from '../ui/addresses';
import { usePages } from '../ui/pages';
import { LoadingView } from '../ui/spinner';
import { IconMessageView } from '../ui/state-views';
import styles from './login-page.module.css';
import { loginLocationWithRedirect, safeRedirectTarget } from './redirect-target';
import { UnsupportedOperationError, WebOAuthCompletion, type WebOAuthServices } from './web-oauth-completion';
import { SocialWebOAuthException } from './web-oauth-flow';

const { currentText, useText } = textsOf('auth');

interface WebOAuthCallbackPageProps {
  readonly services: WebOAuthServices;
  /** The words for what goes wrong with the account itself. */
  readonly describe: (error: unknown) => string;
  /** What the address brought along. */
  readonly callback: URLSearchParams;
}

/** Receives a user who comes back from another company's sign-in page. */
export function WebOAuthCallbackPage({ services, describe, callback }: WebOAuthCallbackPageProps) {
  const { signIn } = useText();
  const pages = usePages();
  const [failure, setFailure] = useState<{ readonly message: string; readonly wayBack: Location } | null>(null);
  // A ref, not state: it changes at once and causes no render, so an effect that runs again for
  // changed dependencies already finds it set.
  const begun = useRef(false);

  useEffect(() => {
    // A ticket counts once, and the address that brought it changes at once.
    if (begun.current) return;
    begun.current = true;
    const finish = async () => {
      // The ticket must not stay in the address, where it could be seen, kept or shared.
      pages.replace('webSignInCallback', { redirect: safeRedirectTarget(callback.get('redirect')) });
      // The completion is built inside the function, so a call that joins a running flight makes
      // no second one. `callback` is the object from before the address was replaced and still
      // holds the ticket.
      const outcome = await services.webSignIn.join(() => new WebOAuthCompletion(services).complete(callback, pages.closed));
      if ('location' in outcome) pages.follow(outcome.location);
      else setFailure({ message: webOAuthErrorMessage(outcome.error) ?? describe(outcome.error), wayBack: outcome.wayBack });
    };
    void finish();
  }, [services, describe, callback, pages]);

  // A failed sign-in, or a flow that couldn't be read, has '/login' as its way back and keeps the
  // redirect for the next try. Other purposes lead to account security.
  const toSignIn = failure?.wayBack === '/login';
  return (
    <main className={styles.page}>
      <div className={styles.content}>
        {failure ? (
          <IconMessageView
            icon="warning"
            message={failure.message}
            actionLabel={toSignIn ? signIn.backToSignIn : signIn.backToAccountSecurity}
            onAction={() => pages.follow(toSignIn ? loginLocationWithRedirect(callback.get('redirect')) : failure.wayBack)}
          />
        ) : (
          <LoadingView label={signIn.completingWeChat} />
        )}
      </div>
    </main>
  );
}

/**
 * Null means that the error isn't about the flow itself; the page then asks `describe` for the
 * words.
 */
function webOAuthErrorMessage(error: unknown): string | null {
  const text = currentText().signIn;
  if (error instanceof UnsupportedOperationError) return text.weChatOperationMismatch;
  if (!(error instanceof SocialWebOAuthException)) return null;
  switch (error.code) {
    case 'missingPendingFlow':
    case 'invalidPendingFlow':
      return text.weChatSessionMissing;
    case 'expiredPendingFlow':
    case 'flowMismatch':
      return text.weChatExpired;
    case 'incompleteCallback':
      return text.weChatResultIncomplete;
    case 'providerMismatch':
      return text.weChatMismatch;
    case 'providerRejected':
      // Here the message is the `error` parameter of the callback: `error=provider_error` ends as
      // `weChatCancelled`.
      return rejectionMessage(error.message);
  }
}

/** The service says in one word how far the other company's page got. */
function rejectionMessage(reason: string): string {
  const text = currentText().signIn;
  switch (reason) {
    case 'provider_error':
      return text.weChatCancelled;
    case 'provider_exchange_failed':
      return text.weChatRetrievalFailed;
    case 'missing_code':
      return text.weChatCodeMissing;
    case 'provider_mismatch':
      return text.weChatMismatch;
    // The reason comes from the address and can be any text, so an unknown one gets a general
    // message and is never shown itself.
    default:
      return text.weChatFailed;
  }
}
