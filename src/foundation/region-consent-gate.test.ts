import { expect, test } from 'vitest';
import { RegionConsentGate } from './region-consent-gate';

test('a sign-in counts while it runs, and no longer when it has failed', async () => {
  const gate = new RegionConsentGate();
  const counts: number[] = [];
  gate.authorizations.subscribe(() => counts.push(gate.authorizations.get()));
  await expect(gate.runAuthorization(() => Promise.reject(new Error('Wrong code')))).rejects.toThrow('Wrong code');
  expect(await gate.runAuthorization(async () => 'signed in')).toBe('signed in');
  expect(counts).toEqual([1, 0, 1, 0]);
});
