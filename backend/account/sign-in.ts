import { type Context, Hono } from 'hono';
import { answer, languageOf, Refusal, senderOf } from '../server/answers';
import type { Backend } from '../server/backend';
import { bodyOf, object, passes, text, textLike, timeZone } from '../server/checks';
import type { Account } from '../server/sessions';

const phone = textLike(/^\d{11}$/);

export function signIn({ store, sessions, smsCodes }: Backend): Hono {
  const accounts = store.table<Account>('accounts');

  const open = (phoneNumber: string, language: 'zh' | 'en'): Account => {
    const id = 10_000 + store.nextNumber('accounts');
    const username = language === 'zh' ? `小读者${id}` : `Reader ${id}`;
    const account: Account = { id, phone: phoneNumber, username, createdAt: new Date().toISOString() };
    accounts.set(String(id), account);
    return account;
  };

  /** In regions with many time zones, apps tell theirs with a sign-in; it holds until another is told. */
  const enter = (c: Context, known: Account, provider: string): Response => {
    const told = passes(timeZone, c.req.header('x-statistics-time-zone'));
    const account = told === undefined || told === known.timeZone ? known : { ...known, timeZone: told };
    if (account !== known) accounts.set(String(account.id), account);
    return answer(c, { ...sessions.begin(account, provider), user: { id: account.id, username: account.username } });
  };

  return new Hono()
    .post('/api/auth/sms/send', async (c) => {
      const body = await bodyOf(c, object({ phone }));
      if (!/^1[3-9]/.test(body.phone)) {
        throw new Refusal(400, 'PHONE_INVALID', {
          zh: '请输入正确的手机号',
          en: 'Please enter a mobile number of mainland China',
        });
      }
      smsCodes.send(body.phone, senderOf(c));
      return answer(c, null);
    })
    .post('/api/auth/sms/login', async (c) => {
      const body = await bodyOf(c, object({ phone, code: textLike(/^\d{4}$/) }));
      smsCodes.redeem(body.phone, body.code);
      const known = [...accounts.values()].find((candidate) => candidate.phone === body.phone);
      return enter(c, known ?? open(body.phone, languageOf(c)), 'SMS');
    })
    .post('/api/auth/token/refresh', async (c) => {
      const body = await bodyOf(c, object({ refreshToken: text }));
      return answer(c, sessions.refresh(body.refreshToken));
    })
    .post('/api/auth/logout', async (c) => {
      const body = await bodyOf(c, object({ refreshToken: text }));
      sessions.end(body.refreshToken);
      return answer(c, null);
    });
}
