import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, senderOf } from '../server/answers';
import { bodyOf, object, orNull, text, textLike } from '../server/checks';
import type { Account, PhoneChange } from '../server/sessions';
import { maskedPhone } from './accounts';
import { notices, notify } from './notices';
import { checkJustSignedIn } from './owner';
import { profileOf } from './profile';
import { refusal } from './refusals';
import { isMobileNumber, notMobile } from './sign-in';

const requestLives = 15 * 60_000;
const code = textLike(/^\d{4,6}$/);
const soon = (): string => new Date(Date.now() + requestLives).toISOString();

/** The security phone number: proving the first one, and changing it by proving the old and the new. */
export function phone(backend: Backend): Hono {
  const { accounts, sessions, smsCodes } = backend;
  const { signedIn } = sessions;

  const provenPhone = ({ phone: proven }: Account): string => {
    if (proven === null) throw refusal('PHONE_NOT_BOUND');
    return proven;
  };

  const runningChange = ({ phoneChange }: Account, requestId: string): PhoneChange => {
    if (!phoneChange) throw refusal('PHONE_CHANGE_REQUEST_NOT_FOUND');
    if (phoneChange.requestId !== requestId) throw refusal('PHONE_CHANGE_REQUEST_MISMATCH');
    if (Date.parse(phoneChange.expiresAt) < Date.now()) throw refusal('PHONE_CHANGE_PENDING_EXPIRED');
    return phoneChange;
  };

  /** Refuses a number that isn't a mobile phone's or belongs to another account. */
  const checkFree = (number: string): void => {
    if (!isMobileNumber(number)) throw notMobile();
    if (accounts.withPhone(number)) throw refusal('PHONE_CHANGE_TARGET_OCCUPIED');
  };

  return new Hono()
    .post('/api/user/profile/phone/send-code', signedIn, async (c) => {
      const { user, session } = c.var;
      const { phone: number } = await bodyOf(c, object({ phone: text }));
      if (user.account.phone === null) {
        checkJustSignedIn(session);
        checkFree(number);
        // First: when a code is refused because one has just gone there, that one will do.
        const account = accounts.change(user.account, () => ({ unprovenPhone: number }));
        smsCodes.send(number, 'verify-phone', senderOf(c));
        return answer(c, profileOf(c, account, session));
      }
      return answer(c, profileOf(c, user.account, session));
    })
    .post('/api/user/profile/phone/verify', signedIn, async (c) => {
      const { user, session } = c.var;
      const { code: typed } = await bodyOf(c, object({ code }));
      const { phone: proven, unprovenPhone } = user.account;
      if (proven !== null) return answer(c, profileOf(c, user.account, session));
      if (!unprovenPhone) throw refusal('PHONE_NOT_BOUND');
      smsCodes.redeem(unprovenPhone, 'verify-phone', typed);
      // Another account may have verified it meanwhile.
      checkFree(unprovenPhone);
      return answer(
        c,
        profileOf(
          c,
          accounts.change(user.account, () => ({ phone: unprovenPhone, unprovenPhone: undefined })),
          session,
        ),
      );
    })
    .post('/api/user/profile/phone/change/current/send-code', signedIn, (c) => {
      smsCodes.send(provenPhone(c.var.user.account), 'current-phone', senderOf(c));
      return answer(c, null);
    })
    .post('/api/user/profile/phone/change/current/verify', signedIn, async (c) => {
      const { account } = c.var.user;
      const { code: typed } = await bodyOf(c, object({ code }));
      smsCodes.redeem(provenPhone(account), 'current-phone', typed, {
        wrong: 'PHONE_CHANGE_CODE_INVALID',
        expired: 'PHONE_CHANGE_REAUTH_FAILED',
      });
      const phoneChange = { requestId: randomUUID(), phone: null, expiresAt: soon() };
      accounts.change(account, () => ({ phoneChange }));
      return answer(c, { phoneChangeRequestId: phoneChange.requestId, expiresAt: phoneChange.expiresAt });
    })
    .post('/api/user/profile/phone/change/new/send-code', signedIn, async (c) => {
      const { account } = c.var.user;
      const { requestId, phone: number } = await bodyOf(c, object({ requestId: text, phone: text }));
      runningChange(account, requestId);
      if (number === account.phone) throw refusal('PHONE_CHANGE_SAME_PHONE');
      checkFree(number);
      const phoneChange = { requestId, phone: number, expiresAt: soon() };
      accounts.change(account, () => ({ phoneChange }));
      smsCodes.send(number, 'new-phone', senderOf(c));
      return answer(c, {
        phoneChangeRequestId: requestId,
        pendingPhone: number,
        maskedPendingPhone: maskedPhone(number),
        pendingPhoneExpiresAt: phoneChange.expiresAt,
      });
    })
    .post('/api/user/profile/phone/change/verify', signedIn, async (c) => {
      const { account } = c.var.user;
      const { requestId, code: typed } = await bodyOf(c, object({ requestId: text, code }));
      const { phone: number } = runningChange(account, requestId);
      if (number === null) throw refusal('PHONE_CHANGE_REQUEST_NOT_FOUND');
      smsCodes.redeem(number, 'new-phone', typed, {
        wrong: 'PHONE_CHANGE_CODE_INVALID',
        expired: 'PHONE_CHANGE_TARGET_EXPIRED',
      });
      checkFree(number);
      accounts.change(account, () => ({ phone: number, phoneChange: null }));
      notify(backend, c, account.phone, notices.phoneChanged(number));
      return answer(c, { sessionInvalidated: false, phone: number, maskedPhone: maskedPhone(number) });
    })
    .post('/api/user/profile/phone/change/cancel', signedIn, async (c) => {
      const { account } = c.var.user;
      const { requestId } = await bodyOf(c, object({ requestId: orNull(text) }));
      const running = account.phoneChange?.requestId;
      if (requestId && running && requestId !== running) throw refusal('PHONE_CHANGE_REQUEST_MISMATCH');
      accounts.change(account, () => ({ phoneChange: null }));
      return answer(c, null);
    });
}
