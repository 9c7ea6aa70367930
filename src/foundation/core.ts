import type { Platform } from '../platform/platform';
import type { Preferences } from '../platform/preferences';
import type { Api, ApiRequests } from './api';
import type { AppFeatureFlags } from './feature-flags';
import type { ServiceRegion } from './region';
import type { RemoteConfigStore } from './remote-config';
import type { UnsentWork } from './user-records';

/**
 * What every room is opened with: the device, the service, and the one user whose session this is. A room keeps
 * nothing of its own beyond it: when the session ends, the room is dropped as a whole.
 */
export interface Core {
  /** Null while no user is signed in. */
  readonly userId: string | null;
  /** Aborts when the session ends, for timers and subscriptions. */
  readonly session: AbortSignal;
  /** Sends as this user; once the session is over, nothing is sent any more. */
  readonly api: Api & ApiRequests;
  /** The time of the service, which decides when something has ended. The clocks of children's tablets are often wrong. */
  readonly serviceTime: () => number;
  /** Settings and everything else of this user. They are removed with the session. */
  readonly records: Preferences;
  /**
   * Notes which work this record holds that the service doesn't know yet; null for none. Such a record outlives the
   * session: sealed, until the same user signs in again, with the files whose names begin with its key. An `Outbox` does it
   * by itself.
   */
  readonly noteUnsent: (key: string, work: UnsentWork | null) => void;
  /** Settings that stay on the device when users come and go. */
  readonly preferences: Preferences;
  readonly platform: Platform;
  readonly region: ServiceRegion;
  readonly apiBaseUrl: string;
  readonly production: boolean;
  /** What the operators have switched on. Read again for every decision. */
  readonly flags: () => AppFeatureFlags;
  readonly config: RemoteConfigStore;
  /** Makes an address of a development service reachable from this device. */
  readonly reachable: (address: string) => string;
  /** For a fault that the user doesn't need to see. */
  readonly report: (error: unknown, context: string) => void;
}
