/*
 * Chooses the words that confirm a linked or unlinked sign-in provider or a deleted account. Each
 * message has two forms, and isTold picks between them by whether the account has a verified
 * phone. The caller passes the account, and nothing is stored here.
 */
import type { Texts } from '../l10n/texts';
import type { AccountOverview } from './account-records';
import { hasVerifiedPhone } from './phone-contact';
import { loginProviderLabel } from './profile-texts';

// The service tells the owner of these changes by a text message, too. An account without a phone gets none.

type Account = AccountOverview | null;
/**
 * A null account counts as one that gets no message, so the plain form is used.
 */
const isTold = (account: Account): boolean => account !== null && hasVerifiedPhone(account);

export function linkedText(code: string, account: Account, text: Texts<'account'>): string {
  const { providerLinked, providerLinkedNotice } = text.accountSecurity;
  return (isTold(account) ? providerLinkedNotice : providerLinked)({ provider: loginProviderLabel(code, text) });
}

export function unlinkedText(code: string, account: Account, text: Texts<'account'>): string {
  const { providerUnlinked, providerUnlinkedNotice } = text.accountSecurity;
  return (isTold(account) ? providerUnlinkedNotice : providerUnlinked)({ provider: loginProviderLabel(code, text) });
}

export const deletedText = (account: Account, { accountSecurity }: Texts<'account'>): string =>
  isTold(account) ? accountSecurity.accountDeleted : accountSecurity.accountGone;
