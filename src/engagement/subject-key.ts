import type { Core } from '../foundation/core';

/** Names an account in the records that outlive its session. It holds "CN" in every region, because stored records do. */
export function subjectKey({ apiBaseUrl, userId }: Pick<Core, 'apiBaseUrl' | 'userId'>): string | null {
  return userId === null ? null : `production|${new URL(apiBaseUrl).origin}|CN|${userId}`;
}

/** For an account that has been deleted: nothing on the device names it any more. */
export async function forgetSubject(core: Pick<Core, 'apiBaseUrl' | 'userId' | 'preferences'>): Promise<void> {
  const subject = subjectKey(core);
  if (subject === null) return;
  const names = [`/${encodeURIComponent(subject)}/`, JSON.stringify(subject)];
  const theirs = core.preferences.keys().filter((key) => names.some((name) => `${key}/`.includes(name)));
  await Promise.all(theirs.map((key) => core.preferences.remove(key)));
}
