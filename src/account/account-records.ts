/*
 * Turns the service's answers about an account into checked records: the ways to sign in, and the
 * overview with its contacts. Both readers go through inEnvelope, and the types are derived from
 * the readers, so a field is added or changed in one place. Identities are then filtered by status
 * and merged, in that order, so an unbound WeChat account can't lend its date or id to the merged
 * one.
 */
import { flag, id, isJsonObject, list, object, orElse, text, type Read, type Reader } from '../base/json';
import { inEnvelope, parseOptionalDateTime, trimmed } from './user-profile';

/**
 * A right such as canLogin has to be granted outright: when it is missing, it counts as false.
 */
const off = orElse(flag, false);

/** Providers are compared in capitals, however they were sent. */
export const providerCode = (provider: string | null): string => provider?.trim().toUpperCase() ?? '';

/**
 * Without an id an identity gets '0', so ids need not be unique. Without a status it counts as
 * active, or the filter in accountIdentities would drop it.
 */
const accountIdentity = object({
  id: orElse(id, '0'),
  provider: orElse(text, ''),
  displayName: trimmed,
  // Anything but text becomes null here, where a wrong type in "provider" is an error.
  displayNameSource: (value) => (typeof value === 'string' ? value.trim().toUpperCase() : null),
  maskedIdentifier: trimmed,
  lastVerifiedAt: parseOptionalDateTime,
  providerEmail: trimmed,
  status: orElse(text, 'ACTIVE'),
  primary: off,
});

/** One way to sign in to the account. */
export type AccountIdentity = Read<typeof accountIdentity>;

export const isSms = ({ provider }: Pick<AccountIdentity, 'provider'>): boolean => providerCode(provider) === 'SMS';

/** The ways that can be used. Several WeChat accounts are shown as one. */
export const accountIdentities: Reader<readonly AccountIdentity[]> = (value, path) =>
  mergeWechat(inEnvelope(list(accountIdentity))(value, path).filter(({ status }) => providerCode(status) === 'ACTIVE'));

/**
 * The merged account stands where the first one stood: WeChat 1, SMS 4, WeChat 2 become WeChat and
 * SMS. With one or none the list comes back as it is, so a single provider keeps its spelling and
 * has to be compared by providerCode.
 */
function mergeWechat(identities: readonly AccountIdentity[]): readonly AccountIdentity[] {
  const wechats = identities.filter(({ provider }) => providerCode(provider) === 'WECHAT');
  const [first] = wechats;
  if (!first || wechats.length === 1) return identities;
  // A date wins over none, and of two equal dates the earlier in the list stays. If none has a
  // date, the last one is taken.
  const newest = wechats.reduce((best, next) => {
    if (best.lastVerifiedAt === null) return next;
    return next.lastVerifiedAt !== null && next.lastVerifiedAt > best.lastVerifiedAt ? next : best;
  });
  const primary = wechats.find((identity) => identity.primary);
  // The id and names come from the primary account if there is one, but the date from the one
  // verified last, so the two can belong to different accounts.
  const merged: AccountIdentity = {
    ...(primary ?? newest),
    provider: 'WECHAT',
    displayNameSource: null,
    lastVerifiedAt: newest.lastVerifiedAt,
    primary: primary !== undefined,
  };
  // Compared as objects and not by id, since several can have the id '0'.
  return identities.flatMap((identity) => (identity === first ? [merged] : wechats.includes(identity) ? [] : [identity]));
}

const securityContact = object({
  type: orElse(text, ''),
  value: trimmed,
  maskedValue: trimmed,
  pendingValue: trimmed,
  maskedPendingValue: trimmed,
  verified: off,
  canLogin: off,
  canRecover: off,
  firstBindOnly: off,
  changeSupported: off,
});

export type SecurityContact = Read<typeof securityContact>;

export const accountOverview = inEnvelope(
  object({
    phone: trimmed,
    phoneVerified: off,
    pendingPhone: trimmed,
    pendingPhoneExpiresAt: parseOptionalDateTime,
    status: orElse(text, 'ACTIVE'),
    primaryProvider: trimmed,
    currentLoginProvider: trimmed,
    // Anything but a list of objects counts as no contacts, so the rest of the overview can still
    // be read. A wrong type within a contact is left to its reader.
    securityContacts: (value, path) =>
      Array.isArray(value) && value.every(isJsonObject) ? list(securityContact)(value, path) : [],
  }),
);

/** How the account stands. */
export type AccountOverview = Read<typeof accountOverview>;
