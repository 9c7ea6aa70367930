import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { Backend } from '../backend';
import { Allowance } from '../server/allowance';
import { answer, type Message, Refusal } from '../server/answers';
import { anyObject, bodyOf, object, textLike } from '../server/checks';
import type { User } from '../server/sessions';
import type { Store, Table } from '../server/store';

interface ShareCode {
  readonly id: string;
  readonly code: string;
  readonly ownerId: number;
  readonly expiresAt: string;
  /** There once the code was used. Its viewer may enter it again, because the first answer can get lost. */
  readonly shareId?: string;
}

interface Share {
  readonly shareId: string;
  /** Whose statistics are seen, and by whom. */
  readonly ownerId: number;
  readonly viewerId: number;
}

/** Without those that look alike. */
const signs = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';
const goodFor = 10 * 60_000;
const consentVersion = 'statistics-sharing-v1';

const codesOf = (store: Store): Table<ShareCode> => store.table('statistics-share-codes');
const sharesOf = (store: Store): Table<Share> => store.table('statistics-shares');

const refused = (status: 400 | 404, code: string, reason: Message): Refusal =>
  new Refusal(status, `STATISTICS_SHARE_${code}`, reason);

/** The account whose statistics a share shows. Fails once either side has ended it. */
export function whoIsSeen({ store, sessions }: Backend, viewer: User, shareId: string): User {
  const share = sharesOf(store).get(shareId);
  const owner = share?.viewerId === viewer.account.id ? sessions.userOf(share.ownerId) : undefined;
  if (owner) return owner;
  throw refused(404, 'UNAVAILABLE', { zh: '对方已停止共享', en: 'These statistics are no longer shared with you' });
}

/** For an account that is deleted: ends its shares in both directions. */
export function endSharing(store: Store, accountId: number): void {
  const codes = codesOf(store);
  for (const [id, { ownerId }] of codes) if (ownerId === accountId) codes.delete(id);
  const shares = sharesOf(store);
  for (const [id, { ownerId, viewerId }] of shares) if ([ownerId, viewerId].includes(accountId)) shares.delete(id);
}

/** Lets another account see one's statistics: by a code that works once, until either side ends it. */
export function statisticsSharing({ store, sessions }: Backend): Hono {
  const { signedIn } = sessions;
  const codes = codesOf(store);
  const shares = sharesOf(store);
  const tries = new Allowance(20, goodFor);

  const partner = (shareId: string, accountId: number): object[] => {
    const account = sessions.userOf(accountId)?.account;
    return account ? [{ shareId, userId: account.id, displayName: account.username }] : [];
  };

  const codeFor = (viewerId: number, typed: string): ShareCode => {
    if (tries.take(String(viewerId)) > 0) {
      throw new Refusal(429, 'TOO_MANY_REQUESTS', {
        zh: '尝试次数过多，请稍后再试',
        en: 'Too many tries. Please try again later',
      });
    }
    const found = [...codes.values()].find(({ code, expiresAt }) => code === typed && Date.parse(expiresAt) > Date.now());
    if (!found || (found.shareId !== undefined && shares.get(found.shareId)?.viewerId !== viewerId))
      throw refused(404, 'CODE_INVALID', { zh: '授权码无效、已使用或已过期', en: 'This code is wrong, used or expired' });
    if (found.ownerId === viewerId) throw refused(400, 'SELF', { zh: '不能添加自己的统计', en: 'This is your own code' });
    return found;
  };

  return new Hono()
    .get('/api/v1/learning/statistics/sharing', signedIn, (c) => {
      const { id } = c.var.user.account;
      const all = [...shares.values()];
      return answer(c, {
        viewing: all.flatMap((share) => (share.viewerId === id ? partner(share.shareId, share.ownerId) : [])),
        viewers: all.flatMap((share) => (share.ownerId === id ? partner(share.shareId, share.viewerId) : [])),
      });
    })
    .post('/api/v1/learning/statistics/sharing/codes', signedIn, async (c) => {
      const { id: ownerId } = c.var.user.account;
      if ((await bodyOf(c, anyObject)).consentVersion !== consentVersion) {
        throw refused(400, 'CONSENT_REQUIRED', { zh: '请先同意共享范围', en: 'Please agree to what is shared first' });
      }
      const code = Array.from({ length: 6 }, () => signs[randomInt(signs.length)]).join('');
      const expiresAt = new Date(Date.now() + goodFor).toISOString();
      const issued: ShareCode = { id: randomUUID(), code, ownerId, expiresAt };
      for (const [id, { expiresAt: end }] of codes) if (Date.parse(end) < Date.now()) codes.delete(id);
      codes.set(issued.id, issued);
      return answer(c, { id: issued.id, code, expiresAt });
    })
    .delete('/api/v1/learning/statistics/sharing/codes/:id', signedIn, (c) => {
      const id = c.req.param('id');
      if (codes.get(id)?.ownerId === c.var.user.account.id) codes.delete(id);
      return answer(c, null);
    })
    .post('/api/v1/learning/statistics/sharing/accept', signedIn, async (c) => {
      const { id: viewerId } = c.var.user.account;
      const { code } = await bodyOf(c, object({ code: textLike(/^[\dA-Z]{6}$/) }));
      const accepted = codeFor(viewerId, code);
      const { ownerId } = accepted;
      const known = [...shares.values()].find((share) => share.ownerId === ownerId && share.viewerId === viewerId);
      const { shareId } = known ?? { shareId: randomUUID() };
      if (!known) shares.set(shareId, { shareId, ownerId, viewerId });
      codes.set(accepted.id, { ...accepted, shareId });
      return answer(c, partner(shareId, ownerId)[0]);
    })
    .delete('/api/v1/learning/statistics/sharing/:shareId', signedIn, (c) => {
      const { id } = c.var.user.account;
      // The other side may have ended it a moment ago: then all is as wanted.
      const share = shares.get(c.req.param('shareId'));
      if (share && [share.ownerId, share.viewerId].includes(id)) shares.delete(share.shareId);
      return answer(c, null);
    });
}
