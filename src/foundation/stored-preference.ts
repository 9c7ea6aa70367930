import { StateError } from '../base/errors';
import type { Preferences, PreferenceValue } from '../platform/preferences';

/**
 * Changes a record (null removes it) on the device as well as in memory. When the device refuses, memory
 * goes back to what is stored: otherwise the next try would find a change that was never kept.
 */
export async function storePreference(
  preferences: Preferences,
  key: string,
  value: PreferenceValue | null,
  failure: string,
): Promise<void> {
  const before = preferences.get(key) ?? null;
  const apply = (next: PreferenceValue | null) => (next === null ? preferences.remove(key) : preferences.set(key, next));
  if (await apply(value)) return;
  await apply(before);
  throw new StateError(failure);
}

export function readPreferenceString(preferences: Preferences, key: string): string | null {
  const value = preferences.get(key);
  return typeof value === 'string' ? value : null;
}
