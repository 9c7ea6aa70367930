import type { DistributionContext } from '../foundation/installation/distribution';
import type { ServiceRegion } from '../foundation/region';
import type { LoginEntry, LoginEntryProvider } from './login-entry-policy';

/** Whether this device can sign in through another company's app or account. */
export type AvailableProviders = Readonly<Record<Exclude<LoginEntryProvider, 'sms'>, boolean>>;

/** What an entry of the policy comes to on this device; null when it can't be used here. */
export function resolveLoginEntryKind({ provider, mode }: LoginEntry, available: AvailableProviders): LoginEntryProvider | null {
  if (provider === 'sms') return mode === 'enabled' ? 'sms' : null;
  const native = mode === 'nativeOnly' || mode === 'nativePreferredWebFallback';
  return native && available[provider] ? provider : null;
}

interface LoginEntryLayout {
  readonly primary: readonly LoginEntryProvider[];
  readonly other: readonly LoginEntryProvider[];
}

/** The ways to sign in that are shown: outside China only an Apple account counts. */
export function layOutLoginEntries(
  policy: readonly LoginEntry[],
  region: ServiceRegion,
  available: AvailableProviders,
): LoginEntryLayout {
  const shown = policy.filter(
    (entry) => (region !== 'GLOBAL' || entry.provider === 'apple') && resolveLoginEntryKind(entry, available) !== null,
  );
  const placed = (placement: LoginEntry['placement']) =>
    shown.filter((entry) => entry.placement === placement).map(({ provider }) => provider);
  return { primary: placed('primary'), other: placed('other') };
}

/** Some stores want the terms ticked at each sign-in. Where the store is unknown, they are ticked to be safe. */
export function requiresExplicitAgreement({ store, unresolved }: DistributionContext): boolean {
  return unresolved || store === 'yingyongbao';
}
