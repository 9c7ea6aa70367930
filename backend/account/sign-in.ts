import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, type Message, Refusal, senderOf, wordsFor } from '../server/answers';
import { bodyOf, object, passes, text, textLike, timeZone } from '../server/checks';
import type { Account } from '../server/sessions';
import { hasSmsSignIn, type Person } from './accounts';
import { refusal } from './refusals';

const phone = textLike(/^\d{11}$/);

export const isMobileNumber = (number: string): boolean => /^1[3-9]\d{9}$/.test(number);

export const notMobile = (): Refusal =>
  new Refusal(400, 'PHONE_INVALID', {
    zh: '请输入正确的手机号',
    en: 'Please enter a mobile number of mainland China',
    'zh-Hant': '請輸入中國大陸手機號碼',
    ja: '中国本土の携帯電話番号を入力してください',
    es: 'Escribe un número móvil de China continental',
    it: 'Inserisci un numero di cellulare della Cina continentale',
    'pt-BR': 'Digite um número de celular da China continental',
  });

/** For a guardian who hasn't chosen one yet. */
const firstName = (id: number): Message => ({
  zh: `小读者${id}`,
  en: `Reader ${id}`,
  'zh-Hant': `小讀者${id}`,
  ja: `読者${id}`,
  es: `Lector ${id}`,
  it: `Lettore ${id}`,
  'pt-BR': `Leitor ${id}`,
});

/** In regions with many time zones, the app sends its own with a sign-in. It is used until a later sign-in brings another. */
function enter(c: Context, { accounts, sessions }: Backend, known: Account, provider: string): Response {
  const told = passes(timeZone, c.req.header('x-statistics-time-zone'));
  const account = told === undefined || told === known.timeZone ? known : accounts.change(known, () => ({ timeZone: told }));
  return answer(c, { ...sessions.begin(account, provider), user: { id: account.id, username: account.username } });
}

/** Signs a person in, and opens an account at the first time. */
export function enterAs(c: Context, backend: Backend, person: Person): Response {
  const { accounts } = backend;
  const open = () => accounts.open({ phone: null, identities: [accounts.personIdentity(person)] }, () => person.name);
  return enter(c, backend, accounts.withPerson(person) ?? open(), person.provider);
}

export function signIn(backend: Backend): Hono {
  const { accounts, sessions, smsCodes, providers } = backend;
  const asPerson = (provider: string, code: string) => async (c: Context) => {
    const body = await bodyOf(c, object({ [code]: text }));
    return enterAs(c, backend, providers.redeem(provider, body[code] ?? ''));
  };

  return new Hono()
    .post('/api/auth/sms/send', async (c) => {
      const body = await bodyOf(c, object({ phone }));
      if (!isMobileNumber(body.phone)) throw notMobile();
      smsCodes.send(body.phone, 'sign-in', senderOf(c));
      return answer(c, null);
    })
    .post('/api/auth/sms/login', async (c) => {
      const body = await bodyOf(c, object({ phone, code: textLike(/^\d{4}$/) }));
      smsCodes.redeem(body.phone, 'sign-in', body.code);
      const known = accounts.withPhone(body.phone);
      if (known && !hasSmsSignIn(known)) throw refusal('SMS_LOGIN_DISABLED');
      const open = () =>
        accounts.open({ phone: body.phone, identities: [accounts.smsIdentity()] }, (id) => wordsFor(c, firstName(id)));
      return enter(c, backend, known ?? open(), 'SMS');
    })
    .post('/api/auth/wechat/login', asPerson('WECHAT', 'code'))
    .post('/api/auth/huawei/login', asPerson('HUAWEI', 'authorizationCode'))
    .post('/api/auth/social/login', asPerson('APPLE', 'authorizationCode'))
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
