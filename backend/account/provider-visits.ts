import { createHash } from 'node:crypto';
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, notFound, Refusal } from '../server/answers';
import { bodyOf, object, oneOf, orNull, text, textLike } from '../server/checks';
import type { Account } from '../server/sessions';
import { isLinked } from './accounts';
import { linkPerson } from './identities';
import { provenOperations, type WebVisit, visitLives } from './played-providers';
import page from './provider-page.html?raw';
import { refusal } from './refusals';
import { enterAs } from './sign-in';

const fromThisMachine = textLike(/^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?\//);

const beginning = object({
  purpose: oneOf('LOGIN', 'BIND_IDENTITY', 'REAUTHENTICATE'),
  operation: orNull(oneOf(...provenOperations)),
  codeChallenge: textLike(/^[\w-]{43}$/),
  returnTo: fromThisMachine,
});

const returning = object({ provider: text, authTicket: text, flowId: text, codeVerifier: textLike(/^[\w.~-]{43,128}$/) });

/** The providers' own side of a sign-in: codes as their apps would give them, and a page on which the user picks a person. */
export function providerVisits(backend: Backend): Hono {
  const { providers, sessions } = backend;
  const { visits } = providers;

  const accountOf = (c: Context): Account => sessions.whoSends(c.req.header('authorization')).user.account;

  const backToApp = (c: Context, { returnTo }: WebVisit, parameters: Readonly<Record<string, string>>): Response => {
    const address = new URL(returnTo);
    for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, value);
    return c.redirect(address.href, 303);
  };

  return new Hono()
    .post('/api/played/:provider/codes', async (c) => {
      const { person } = await bodyOf(c, object({ person: text }));
      return answer(c, { code: providers.codeFor(c.req.param('provider'), person) });
    })
    .post('/api/played/:provider/visits', async (c) => {
      const visit = await bodyOf(c, beginning);
      const accountId = visit.purpose === 'LOGIN' ? null : accountOf(c).id;
      const flowId = visits.leave({ ...visit, accountId, provider: c.req.param('provider') });
      const expiresAt = new Date(Date.now() + visitLives).toISOString();
      return answer(c, { flowId, address: `${new URL(c.req.url).origin}/api/played/visits/${flowId}`, expiresAt });
    })
    .get('/api/played/visits/:flowId', (c) => {
      const visit = visits.look(c.req.param('flowId'));
      if (!visit) throw notFound();
      return c.html(page.replaceAll('PROVIDER', () => visit.provider.replace(/\W/g, '')));
    })
    .post('/api/played/visits/:flowId', async (c) => {
      const flowId = c.req.param('flowId');
      const visit = visits.look(flowId);
      if (!visit) throw notFound();
      const { person } = await c.req.parseBody();
      if (typeof person !== 'string' || person === '') return backToApp(c, visit, { error: 'provider_error' });
      const ticket = providers.codeFor(visit.provider, person, flowId);
      return backToApp(c, visit, { auth_ticket: ticket, flowId, provider: visit.provider });
    })
    .post('/api/auth/social/web/complete', async (c) => {
      const { provider, authTicket, flowId, codeVerifier } = await bodyOf(c, returning);
      const visit = visits.take(flowId);
      const challenge = createHash('sha256').update(codeVerifier).digest('base64url');
      const person = providers.redeem(provider, authTicket, flowId);
      if (visit?.provider !== provider || visit.codeChallenge !== challenge) {
        throw new Refusal(400, 'PROVIDER_CODE_INVALID', {
          zh: '授权不匹配',
          en: 'This authorization belongs to another sign-in',
        });
      }
      if (visit.purpose === 'LOGIN') return enterAs(c, backend, person);

      const { user, session, sessionId } = sessions.whoSends(c.req.header('authorization'));
      const { account } = user;
      if (visit.accountId !== account.id) throw refusal('IDENTITY_REAUTH_FAILED');
      if (visit.purpose === 'BIND_IDENTITY') linkPerson(c, backend, account, session, person);
      else if (!isLinked(account, person)) throw refusal('IDENTITY_REAUTH_FAILED');
      else if (visit.operation) providers.prove(account.id, visit.operation, person);
      return answer(c, { ...sessions.renew(sessionId, session), user: { id: account.id, username: account.username } });
    });
}
