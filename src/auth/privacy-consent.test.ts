import { expect, test } from 'vitest';
import { MemoryPreferences } from '../platform/memory-platform';
import type { PreferenceValue } from '../platform/preferences';
import { PrivacyConsents } from './privacy-consent';

const time = '2026-12-02T08:00:00.000Z';

function stored(values: Readonly<Record<string, PreferenceValue>>): MemoryPreferences {
  return new MemoryPreferences(
    Object.fromEntries(Object.entries(values).map(([name, value]) => [`fennostrada_privacy_${name}`, value])),
  );
}

test('a consent holds for its region, until the guardian is asked about a newer policy', async () => {
  const preferences = stored({});
  const consents = new PrivacyConsents(preferences);
  expect(await consents.resolveConsentForRegion('GLOBAL')).toBe('consentRequired');
  await consents.recordConsentAccepted('GLOBAL');
  expect(await consents.resolveConsentForRegion('GLOBAL')).toBe('accepted');
  expect(preferences.keys().every((key) => key.startsWith('fennostrada_global_privacy_'))).toBe(true);
  expect(consents.hasAcceptedCurrentPolicy('CN')).toBe(false);

  const updated = new PrivacyConsents(preferences, { CN: 15, GLOBAL: 3 });
  expect(await updated.resolveConsentForRegion('GLOBAL')).toBe('consentRequired');
  expect(preferences.get('fennostrada_global_privacy_agreed')).toBe(false);
  await updated.recordConsentAccepted('GLOBAL');
  expect(updated.acceptedConsentForRegion('GLOBAL')?.policyVersion).toBe(3);
});

test.each([
  [{ agreed: true, consent_policy_version: 15, consent_accepted_at: time }, 15, 'accepted'],
  [{ agreed: true, consent_policy_version: 15, consent_migrated_at: time }, 15, 'accepted'],
  [{ agreed: true, consent_policy_version: 15, consent_accepted_at: 'yesterday' }, 15, 'consentRequired'],
  [{ agreed: true, consent_policy_version: 14, consent_accepted_at: time }, 15, 'consentRequired'],
  [{ agreed: false, consent_policy_version: 15, consent_accepted_at: time }, 15, 'consentRequired'],
  [{ agreed: true }, 15, 'consentRequired'],
  [{ agreed: true }, 1, 'migratedLegacy'],
] as const)('%j under version %i is resolved as %s', async (values, CN, resolution) => {
  const preferences = stored(values);
  const consents = new PrivacyConsents(preferences, { CN, GLOBAL: 2 });
  expect(await consents.resolveConsentForRegion('CN')).toBe(resolution);
  expect(consents.hasAcceptedCurrentPolicy('CN')).toBe(resolution !== 'consentRequired');
  expect(preferences.get('fennostrada_privacy_agreed')).toBe(resolution !== 'consentRequired');
});

test('a consent that the device refuses to keep does not count', async () => {
  const preferences = stored({});
  const consents = new PrivacyConsents(preferences);
  preferences.refusing = true;
  await expect(consents.recordConsentAccepted('CN')).rejects.toThrow('隐私授权状态写入失败: fennostrada_privacy_agreed');
  expect(consents.hasAcceptedCurrentPolicy('CN')).toBe(false);
});
