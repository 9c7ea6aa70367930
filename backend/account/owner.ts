import type { Account, Session } from '../server/sessions';
import { isOf, type Person } from './accounts';
import { refusal } from './refusals';

// A stranger who holds the family's tablet is signed in already. These rules keep them from taking over the account.

const soon = 10 * 60_000;

/** New ways into an account are for the person who has just proven that it is theirs. */
export function checkJustSignedIn({ signedInAt }: Session): void {
  if (Date.now() - Date.parse(signedInAt) > soon) throw refusal('IDENTITY_REAUTH_REQUIRED');
}

/** A way in that was added later proves nothing: it may have been added a minute ago, to delete the account with it. */
export function provesOwner(account: Account, person: Person): boolean {
  const [oldest] = account.identities.toSorted((one, other) => one.id - other.id);
  return oldest !== undefined && isOf(oldest, person);
}
