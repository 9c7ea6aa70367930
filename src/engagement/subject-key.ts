import type { Core } from '../foundation/core';

/** Names an account in the records that outlive its session. The same in every region: what is stored depends on it. */
export function subjectKey({ apiBaseUrl, userId }: Pick<Core, 'apiBaseUrl' | 'userId'>): string | null {
  return userId === null ? null : `production|${new URL(apiBaseUrl).origin}|CN|${userId}`;
}
