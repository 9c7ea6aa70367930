import type { UserProfile } from './user-profile';
import { hasPendingPhoneChange } from './user-profile';

/** The new number that waits for its code. The service keeps it, so a guardian who comes back later goes on here. */
export interface PendingPhoneChange {
  readonly requestId: string;
  readonly phone: string;
}

export function pendingPhoneOf(profile: UserProfile, now: number): PendingPhoneChange | null {
  const requestId = profile.phoneChangeRequestId?.trim();
  const phone = profile.pendingPhone?.trim();
  return requestId && phone && hasPendingPhoneChange(profile, now) ? { requestId, phone } : null;
}

/** How the profile stands once the new number has taken the place of the old one. */
export const withChangedPhone = (profile: UserProfile, phone: string): UserProfile => ({
  ...profile,
  phone,
  phoneVerified: true,
  ...noPendingPhone,
});

export const noPendingPhone = { pendingPhone: null, pendingPhoneExpiresAt: null, phoneChangeRequestId: null };

export const isMainlandMobileNumber = (phone: string): boolean => /^1[3-9]\d{9}$/.test(phone.trim());
