import { locationOf, pathOf } from '../ui/addresses';
import { mainTabDestinations } from '../ui/main-tab-frame';

export type PromptId = 'app.update.force' | 'support_chat.unread' | 'app.update.optional';

/** Everything on which it depends whether the user may be interrupted. */
export interface PromptMoment {
  /** The location of the page on top; null while no page is shown. */
  readonly location: string | null;
  readonly signedIn: boolean;
  /** A dialog or sheet is open. */
  readonly dialogOpen: boolean;
  /** The user types. */
  readonly writing: boolean;
  /** The operators' switches for the whole app and for support. */
  readonly appEnabled: boolean;
  readonly supportEnabled: boolean;
  readonly updateForced: boolean;
}

export type PromptPresentability = 'hostNotReady' | 'routeNotSafe' | 'ready';

/** On these pages the user is not in the middle of something. */
const safePaths: readonly string[] = mainTabDestinations.map((tab) => pathOf(locationOf(tab)));

/** Whether this may be shown now. A required update waits only for a user who is just coming back from signing in. */
export function evaluatePromptGate(prompt: PromptId, moment: PromptMoment): PromptPresentability {
  if (moment.location === null) return 'hostNotReady';
  const path = pathOf(moment.location);
  if (prompt === 'app.update.force') {
    const passing = path === '' || path.startsWith('/auth/callback') || path === locationOf('webSignInCallback');
    return passing ? 'routeNotSafe' : 'ready';
  }
  const undisturbed = !moment.dialogOpen && !moment.writing && moment.appEnabled && safePaths.includes(path);
  if (!undisturbed) return 'routeNotSafe';
  if (prompt !== 'support_chat.unread') return 'ready';
  return moment.signedIn && moment.supportEnabled && !moment.updateForced ? 'ready' : 'routeNotSafe';
}
