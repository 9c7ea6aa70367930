import { Hono } from 'hono';
import { answer } from '../server/answers';
import type { Backend } from '../server/backend';
import type { Account } from '../server/sessions';

const masked = (phone: string): string => `${phone.slice(0, 3)}****${phone.slice(-4)}`;

const contacts = ({ phone }: Account) => ({
  phone,
  phoneVerified: true,
  pendingPhone: null,
  pendingPhoneExpiresAt: null,
  phoneChangeRequestId: null,
  email: null,
  pendingEmail: null,
  emailVerified: false,
});

/** What the account pages say about the signed-in guardian. */
export function profile({ sessions: { signedIn } }: Backend): Hono {
  return new Hono()
    .get('/api/user/profile', signedIn, (c) => {
      const { user, session } = c.var;
      const { account } = user;
      return answer(c, {
        id: account.id,
        username: account.username,
        ...contacts(account),
        provider: 'SMS',
        currentLoginProvider: session.provider,
        avatarUrl: null,
      });
    })
    .get('/api/user/account', signedIn, (c) => {
      const { user, session } = c.var;
      const { account } = user;
      return answer(c, {
        userId: account.id,
        username: account.username,
        status: 'ACTIVE',
        ...contacts(account),
        primaryIdentityId: account.id,
        primaryProvider: 'SMS',
        currentLoginProvider: session.provider,
        securityContacts: [
          {
            type: 'PHONE',
            value: account.phone,
            maskedValue: masked(account.phone),
            pendingValue: null,
            maskedPendingValue: null,
            status: 'VERIFIED',
            verified: true,
            canLogin: true,
            canRecover: true,
            firstBindOnly: false,
            changeSupported: true,
          },
        ],
      });
    })
    .get('/api/user/account/identities', signedIn, (c) => {
      const { user, session } = c.var;
      const { account } = user;
      return answer(c, [
        {
          id: account.id,
          provider: 'SMS',
          providerClientKey: null,
          displayName: null,
          displayNameSource: null,
          maskedIdentifier: masked(account.phone),
          lastVerifiedAt: session.signedInAt,
          providerUserId: null,
          providerDisplayName: null,
          providerAvatarUrl: null,
          providerEmail: null,
          status: 'ACTIVE',
          primary: true,
        },
      ]);
    });
}
