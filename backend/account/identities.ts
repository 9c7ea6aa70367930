/*
 * Keeps the list of ways into an account, whose order carries meaning: the first one is primary.
 * Requests pass signedIn, then the checks on the list, then a proof or a recent sign-in, and only
 * then does the account change and its phone get a message. Removing a way also ends other
 * sessions that began with it. Linking a person stands apart from the routes as a function, so
 * that it can be used outside them with the same checks.
 */
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, senderOf } from '../server/answers';
import { bodyOf, object, orNull, text, textLike } from '../server/checks';
import type { Account, Identity, Session } from '../server/sessions';
import { hasSmsSignIn, isOf, maskedPhone, type Person } from './accounts';
import { notices, notify } from './notices';
import { checkJustSignedIn } from './owner';
import { refusal } from './refusals';

/** Adds a person at a provider to the ways into an account. */
export function linkPerson(c: Context, backend: Backend, account: Account, session: Session, person: Person): void {
  const { accounts } = backend;
  const owner = accounts.withPerson(person);
  // Linking the same person again does nothing: no message, and no need for a recent sign-in.
  if (owner?.id === account.id) return;
  if (owner) throw refusal('IDENTITY_OCCUPIED_ACTIVE');
  checkJustSignedIn(session);
  // The list is taken from the account as it is now, so a way added in the meantime isn't lost.
  // New ones go to the end and leave the primary one in place.
  accounts.change(account, ({ identities }) => ({ identities: [...identities, accounts.personIdentity(person)] }));
  notify(backend, c, account.phone, notices.linked(person.provider));
}

/** The ways to sign in to an account: which there are, which is the primary one, and how they come and go. */
export function identities(backend: Backend): Hono {
  const { accounts, sessions, smsCodes, providers } = backend;
  const { signedIn } = sessions;

  // Whether a way is primary is decided by comparing objects, so the identity has to come from
  // this very account object and not from a copy.
  const told = ({ phone, identities: all }: Account, identity: Identity) => ({
    id: identity.id,
    provider: identity.provider,
    providerClientKey: null,
    displayName: identity.name,
    displayNameSource: identity.name && 'PROVIDER',
    maskedIdentifier: identity.provider === 'SMS' && phone ? maskedPhone(phone) : null,
    lastVerifiedAt: identity.verifiedAt,
    providerUserId: identity.subject,
    providerDisplayName: identity.name,
    providerAvatarUrl: null,
    providerEmail: null,
    status: 'ACTIVE',
    primary: identity === all[0],
  });

  // Ids are numbers in the account and text in the path. Only this account's list is searched, so
  // the id of somebody else's way is simply not found.
  const find = (account: Account, id: string): Identity => {
    const found = account.identities.find((identity) => String(identity.id) === id);
    if (!found) throw refusal('IDENTITY_NOT_FOUND');
    return found;
  };

  /** Also ends the sessions on other devices that began in this way. */
  const unlink = (c: Context, account: Account, { id, provider }: Identity, kept: string): void => {
    accounts.change(account, ({ identities: all }) => ({ identities: all.filter((identity) => identity.id !== id) }));
    // The session that asked stays, even if it began in this way.
    sessions.endAll(account.id, { except: kept, provider });
    notify(backend, c, account.phone, notices.unlinked(provider));
  };

  const checkUnlink = ({ identities: all }: Account, identity: Identity): void => {
    // Comes first because a single way is also the primary one, and the owner should hear that it
    // is the last.
    if (all.length === 1) throw refusal('IDENTITY_LAST_UNBIND_FORBIDDEN');
    if (all[0] === identity) throw refusal('IDENTITY_PRIMARY_UNBIND_FORBIDDEN');
  };

  const provenPhone = ({ phone }: Account): string => {
    if (phone === null) throw refusal('PHONE_NOT_BOUND');
    return phone;
  };

  return new Hono()
    .get('/api/user/account/identities', signedIn, (c) => {
      const { account } = c.var.user;
      return answer(
        c,
        account.identities.map((identity) => told(account, identity)),
      );
    })
    .post('/api/auth/wechat/bind', signedIn, async (c) => {
      const { code } = await bodyOf(c, object({ code: text }));
      linkPerson(c, backend, c.var.user.account, c.var.session, providers.redeem('WECHAT', code));
      return answer(c, null);
    })
    .post('/api/user/account/identities/provider/WECHAT/unbind', signedIn, async (c) => {
      const { account } = c.var.user;
      const { code } = await bodyOf(c, object({ code: orNull(text) }));
      // Without a code, a proof made earlier for exactly this operation is taken instead. One made
      // for deleting the account doesn't count.
      const person = code === null ? providers.takeProof(account.id, 'UNBIND_WECHAT') : providers.redeem('WECHAT', code);
      if (!person) throw refusal('IDENTITY_REAUTH_REQUIRED');
      // Each can only remove itself: else one that was added a minute ago could take the account from its owner.
      const proven = account.identities.find((identity) => isOf(identity, person));
      if (!proven) throw refusal('IDENTITY_REAUTH_FAILED');
      checkUnlink(account, proven);
      unlink(c, account, proven, c.var.sessionId);
      return answer(c, null);
    })
    .post('/api/user/account/identities/sms/bind/send-code', signedIn, (c) => {
      smsCodes.send(provenPhone(c.var.user.account), 'turn-on-sms', senderOf(c));
      return answer(c, null);
    })
    .post('/api/user/account/identities/sms/bind', signedIn, async (c) => {
      const { account } = c.var.user;
      const { phoneCode } = await bodyOf(c, object({ phoneCode: textLike(/^\d{4,6}$/) }));
      const phone = provenPhone(account);
      smsCodes.redeem(phone, 'turn-on-sms', phoneCode);
      // If SMS is already on, a right code is answered as a success, but no second identity is
      // added and no message sent.
      if (!hasSmsSignIn(account)) {
        accounts.change(account, ({ identities: all }) => ({ identities: [...all, accounts.smsIdentity()] }));
        notify(backend, c, phone, notices.linked('SMS'));
      }
      return answer(c, null);
    })
    .post('/api/user/account/identities/:id/unbind/sms-code', signedIn, (c) => {
      const { account } = c.var.user;
      // Checked before sending, so no code goes out for a way that has to stay.
      checkUnlink(account, find(account, c.req.param('id')));
      smsCodes.send(provenPhone(account), 'turn-off-sms', senderOf(c));
      return answer(c, null);
    })
    .post('/api/user/account/identities/:id/unbind', signedIn, async (c) => {
      const { account } = c.var.user;
      const { phoneCode } = await bodyOf(c, object({ phoneCode: textLike(/^\d{4}$/) }));
      const identity = find(account, c.req.param('id'));
      // Other ways can't be removed here, since a code sent to the phone says nothing about a
      // person at a provider.
      if (identity.provider !== 'SMS') throw refusal('IDENTITY_UNBIND_UNSUPPORTED');
      checkUnlink(account, identity);
      smsCodes.redeem(provenPhone(account), 'turn-off-sms', phoneCode);
      unlink(c, account, identity, c.var.sessionId);
      return answer(c, null);
    })
    .post('/api/user/account/identities/:id/primary', signedIn, (c) => {
      const { account } = c.var.user;
      const chosen = find(account, c.req.param('id'));
      // Choosing the primary one again succeeds without a change, a message or a recent sign-in.
      if (chosen !== account.identities[0]) {
        checkJustSignedIn(c.var.session);
        // The chosen one moves to the front and the rest keep their order: with the ids 1, 2, 3,
        // choosing 3 gives 3, 1, 2.
        accounts.change(account, ({ identities: all }) => ({
          identities: [chosen, ...all.filter(({ id }) => id !== chosen.id)],
        }));
        notify(backend, c, account.phone, notices.primary(chosen.provider));
      }
      return answer(c, null);
    });
}
