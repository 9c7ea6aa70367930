/*
 * Runs the account routes from outside, through requests to a service made for the test, and
 * checks answers, text messages and what is left on disk. Most tests start with guardian, which
 * signs in by phone and hands back request helpers bound to that session, while enterByWechat
 * comes in through a provider instead. Codes are read straight from the service, so a helper has
 * to ask for one before it reads it. The clock stands still unless a test moves it, which is how
 * limits of time are tried. Several guardians can share one service, and that is how accounts get
 * in each other's way here.
 */
import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testService } from '../test-service';

const phone = '13800138000';
const newPhone = '13900139000';

// Only Date is replaced. Real timers and promises go on working, so requests still finish while
// the service's idea of the time moves only when a test advances it.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

/** A guardian at the service, who does one thing after the other. */
async function guardian(service = testService(), number = phone) {
  // Passing an existing guardian as the service puts a second user on the same backend: its codes,
  // notices and disk are shared, while the token and the helpers below belong to the new sign-in.
  const { token, refreshToken, user } = await service.signIn(number);
  // The method is named because many of these calls have no body, and they must still arrive as
  // POST.
  const post = (path: string, body?: unknown) => service.ask(`/api/user/${path}`, { token, method: 'POST', body });
  const get = async (path: string) => (await service.ask(`/api/user/${path}`, { token })).body.data;
  // Looks the code up at the moment of the call, so it gives the latest one sent to that number,
  // whatever it was sent for.
  const code = (of = number) => service.codes.get(of);
  const link = async (person: string) => {
    // The played provider hands out a code for a named person, as the real app would receive after
    // its user agreed. Linking then redeems it.
    const { code: given } = (await service.ask('/api/played/WECHAT/codes', { body: { person } })).body.data;
    return service.ask('/api/auth/wechat/bind', { token, body: { code: given, platform: 'Android' } });
  };
  // The order matters to the tests, as the first way in the list is the primary one.
  const ways = async () => (await get('account/identities')).map(({ provider }: { provider: string }) => provider);
  return { ...service, token, refreshToken, user, post, get, code, link, ways };
}

/** Signs in through WeChat as one of the persons that it knows. */
async function enterByWechat({ ask }: Pick<ReturnType<typeof testService>, 'ask'>, person: string) {
  // Gives the whole response rather than the user, so that callers can look at the token, the user
  // or a refusal.
  const { code } = (await ask('/api/played/WECHAT/codes', { body: { person } })).body.data;
  return ask('/api/auth/wechat/login', { body: { code, platform: 'Android' } });
}

test('a phone number changes once the old and the new one are verified, and the old one signs in until then', async () => {
  const { post, get, code, signIn, user, notices, ask, codes } = await guardian();
  await post('profile/phone/change/current/send-code');
  // A wrong code doesn't end the step: the right one is accepted straight afterwards.
  expect((await post('profile/phone/change/current/verify', { code: '12345' })).body.errorCode).toBe('PHONE_CHANGE_CODE_INVALID');
  const { phoneChangeRequestId: requestId } = (await post('profile/phone/change/current/verify', { code: code() })).body.data;
  // The first step leaves no trace in the profile: after a closed window the guardian starts over.
  expect(await get('profile')).toMatchObject({ phone, pendingPhone: null, phoneChangeRequestId: null });

  // Asks for the number to change to. The request id from the first step ties this call to the
  // proof of the old phone.
  const choose = (number: string) => post('profile/phone/change/new/send-code', { requestId, phone: number });
  expect((await choose(phone)).body.errorCode).toBe('PHONE_CHANGE_SAME_PHONE');
  // This sign-in opens an account for the number, which makes it occupied for the next call.
  await signIn('13700137000');
  expect((await choose('13700137000')).body.errorCode).toBe('PHONE_CHANGE_TARGET_OCCUPIED');
  await choose(newPhone);
  // From here on the change shows in the profile, because contactsOf reports one only once it has
  // a new number.
  expect(await get('profile')).toMatchObject({ phone, pendingPhone: newPhone, phoneChangeRequestId: requestId });
  expect((await signIn()).user.id).toBe(user.id);

  // Verifying the code sent to the new number makes the switch. The session goes on, as the
  // profile call with the same token shows.
  expect((await post('profile/phone/change/verify', { requestId, code: code(newPhone) })).body.data).toMatchObject({
    phone: newPhone,
    sessionInvalidated: false,
  });
  expect(await get('profile')).toMatchObject({ phone: newPhone, phoneVerified: true, pendingPhone: null });
  // Exactly one message goes out, to the old number, and it shows the new one masked: 13900139000
  // becomes 139****9000.
  expect(notices).toEqual([expect.stringMatching(/^13800138000: .*139\*\*\*\*9000/)]);
  await ask('/api/auth/sms/send', { body: { phone: newPhone } });
  // SMS sign-in moves along with the number, without being linked again.
  const back = await ask('/api/auth/sms/login', { body: { phone: newPhone, code: codes.get(newPhone) } });
  expect(back.body.data.user.id).toBe(user.id);
  // The old number now belongs to nobody, so signing in with it opens another account.
  expect((await signIn()).user.id).not.toBe(user.id);
});

test('a change ends after a while, and a number that another account took meanwhile stays with that account', async () => {
  const { post, code, signIn } = await guardian();
  // Goes through a change up to its last step and returns what that step needs, so each case can
  // let something happen just before it.
  const begin = async () => {
    await post('profile/phone/change/current/send-code');
    const { phoneChangeRequestId: requestId } = (await post('profile/phone/change/current/verify', { code: code() })).body.data;
    await post('profile/phone/change/new/send-code', { requestId, phone: newPhone });
    return { requestId, code: code(newPhone) };
  };
  const late = await begin();
  // One millisecond past fifteen minutes: 900,001 ms after the change began.
  vi.advanceTimersByTime(15 * 60_000 + 1);
  expect((await post('profile/phone/change/verify', late)).body.errorCode).toBe('PHONE_CHANGE_PENDING_EXPIRED');

  // An expired change doesn't stand in the way of a new one.
  const taken = await begin();
  // The number was free when it was chosen and is taken now, so it has to be checked again at the
  // last step and not only when the code is sent.
  await signIn(newPhone);
  expect((await post('profile/phone/change/verify', taken)).body.errorCode).toBe('PHONE_CHANGE_TARGET_OCCUPIED');
  // After a cancellation the same request id and code lead nowhere, and the answer is that there
  // is no such request.
  await post('profile/phone/change/cancel', {});
  expect((await post('profile/phone/change/verify', taken)).body.errorCode).toBe('PHONE_CHANGE_REQUEST_NOT_FOUND');
});

test('the last way to sign in stays, a person at a provider has one account, and the owner is told of each change', async () => {
  const mine = await guardian();
  const { link, ways, get, post, code, notices, ask } = mine;
  // An account opened by phone has SMS as its single way in, so the first entry is that one.
  const sms = (await get('account/identities'))[0].id;
  // Sends whichever code came last to the phone. The two refusals that follow are decided before
  // the code is redeemed, so its purpose doesn't matter there yet.
  const unlinkSms = () => post(`account/identities/${sms}/unbind`, { phoneCode: code() });
  expect((await unlinkSms()).body.errorCode).toBe('IDENTITY_LAST_UNBIND_FORBIDDEN');
  await link('anna');
  expect(await ways()).toEqual(['SMS', 'WECHAT']);
  // With two ways SMS is no longer the last one, but it still stands first and is therefore
  // primary.
  expect((await unlinkSms()).body.errorCode).toBe('IDENTITY_PRIMARY_UNBIND_FORBIDDEN');
  const other = await guardian(mine, newPhone);
  // Anna already leads to the first account, so the second one is refused and she stays where she
  // was.
  expect(await other.link('anna')).toMatchObject({ status: 409, body: { errorCode: 'IDENTITY_OCCUPIED_ACTIVE' } });

  const wechat = (await get('account/identities'))[1].id;
  // Puts WeChat first, which makes SMS a way that may be removed.
  await post(`account/identities/${wechat}/primary`);
  // A second session of the same user, begun by SMS. It has to exist before SMS is turned off to
  // show that turning it off ends it.
  const elsewhere = await mine.signIn();
  await ask('/api/auth/sms/send', { body: { phone } });
  // This code is for signing in, and proves nothing here.
  expect((await unlinkSms()).body.errorCode).toBe('SMS_CODE_EXPIRED');
  // The route for unlinking sends a code for that purpose, and with it the same call goes through.
  await post(`account/identities/${sms}/unbind/sms-code`);
  expect((await unlinkSms()).status).toBe(200);
  // This still works with the first token: the session that asked for the change is kept, though
  // it began by SMS too.
  expect(await ways()).toEqual(['WECHAT']);
  expect((await ask('/api/user/profile', { token: elsewhere.token })).status).toBe(401);

  vi.advanceTimersByTime(60_000);
  await ask('/api/auth/sms/send', { body: { phone } });
  // The code is right and the account still has this phone. It is refused because SMS is no longer
  // among the ways in, and no second account is opened for the number.
  const refused = await ask('/api/auth/sms/login', { body: { phone, code: code() } });
  expect(refused).toMatchObject({ status: 403, body: { errorCode: 'SMS_LOGIN_DISABLED' } });
  expect((await enterByWechat(mine, 'anna')).body.data.user.id).toBe(mine.user.id);

  await post('account/identities/sms/bind/send-code');
  await post('account/identities/sms/bind', { phoneCode: code() });
  // SMS comes back at the end of the list, so WeChat stays primary.
  expect(await ways()).toEqual(['WECHAT', 'SMS']);
  // One message for each change that took place, in order, and none for the refused attempts. Only
  // the first sentence is compared. They reach the phone even while SMS sign-in is off, since the
  // account keeps its number.
  expect(notices.map((notice) => notice.split('。')[0])).toEqual([
    `${phone}: Fennostrada: 您的账号已开启微信登录`,
    `${phone}: Fennostrada: 您账号的主登录方式已改为微信`,
    `${phone}: Fennostrada: 您的账号已关闭短信登录`,
    `${phone}: Fennostrada: 您的账号已开启短信登录`,
  ]);
});

test('a text message about the account is in the language of the app that made the change', async () => {
  const { ask, token, notices } = await guardian();
  // Each round links another WeChat person, because linking the same one again would change
  // nothing and send no message. One account may hold several persons at a provider.
  for (const [language, person] of Object.entries({ 'zh-Hant': 'anna', es: 'ben', en: 'mei' })) {
    const { code } = (await ask('/api/played/WECHAT/codes', { body: { person } })).body.data;
    // The language comes from the header of this request, not from a setting of the account.
    await ask('/api/auth/wechat/bind', { token, headers: { 'Accept-Language': language }, body: { code, platform: 'Android' } });
  }
  expect(notices).toEqual([
    `${phone}: Fennostrada: 您的帳號已啟用微信登入。如非本人操作，請盡快聯絡客服。`,
    `${phone}: Fennostrada: Tu cuenta tiene un nuevo método de acceso: WeChat. Si no has sido tú, contacta con nosotros enseguida.`,
    `${phone}: Fennostrada: WeChat can now sign in to your account. If that wasn’t you, contact support at once.`,
  ]);
});

test('a guardian who came through a provider proves a phone, and then uses it to sign in', async () => {
  const service = testService();
  const { token } = (await enterByWechat(service, 'ben')).body.data;
  const post = (path: string, body?: unknown) => service.ask(`/api/user/${path}`, { token, method: 'POST', body });
  // Without a proven phone there is no number to which a code could go.
  expect((await post('account/identities/sms/bind/send-code')).body.errorCode).toBe('PHONE_NOT_BOUND');
  // The number is shown as soon as a code is sent to it, but as unverified.
  expect((await post('profile/phone/send-code', { phone })).body.data).toMatchObject({ phone, phoneVerified: false });
  expect((await post('profile/phone/verify', { code: service.codes.get(phone) })).body.data).toMatchObject({
    phoneVerified: true,
  });
  // Proving a phone doesn't turn on SMS sign-in: canLogin also needs an SMS identity, which this
  // account hasn't linked.
  expect((await service.ask('/api/user/account', { token })).body.data.securityContacts).toMatchObject([{ canLogin: false }]);
});

/**
 * The leading bytes make it pass as a JPEG, and the readable text after them lets a test find the
 * picture again on disk.
 */
const jpeg = (content: string) => new Blob([new Uint8Array([0xff, 0xd8, 0xff]), content]);

/** Everything that the service has written to its disk. */
function written(folder: string): string {
  // A recursive listing also names folders, and reading one as a file would throw.
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(
    (file) => !statSync(join(folder, file)).isDirectory(),
  );
  // Names count as well as contents, so a trace in a file name is found too. Latin-1 turns each
  // byte into one character, which keeps plain text inside binary files searchable.
  return files.map((file) => `${file}\n${readFileSync(join(folder, file), 'latin1')}`).join('\n');
}

test('each new picture has a new address and replaces the last once it is saved, and other files are refused', async () => {
  const { ask, token, dataFolder } = await guardian();
  const upload = async (picture: Blob) => {
    const body = new FormData();
    // The file name is the same for pictures and for the file refused below, so it can't be what
    // decides.
    body.append('file', picture, 'me.jpg');
    return ask('/api/user/avatar', { token, body });
  };
  const first = (await upload(jpeg('first'))).body.data.avatarUrl;
  const second = (await upload(jpeg('second'))).body.data.avatarUrl;
  expect((await ask(second)).body).toContain('second');
  expect((await ask(first)).status).toBe(404);
  expect((await upload(new Blob(['<svg onload="alert(1)">']))).body.errorCode).toBe('PICTURE_INVALID');
  // The replaced picture is gone from the disk, not merely from its address.
  expect(written(dataFolder)).not.toContain('first');
  // Without its journal the service can't save the next picture, which stands for a failure
  // halfway through an upload.
  rmSync(join(dataFolder, 'journal.jsonl'));
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect((await upload(jpeg('third'))).status).toBe(500);
  // The previous picture outlives the failed upload, so it may be removed only after the new one
  // is saved.
  expect(written(dataFolder)).toContain('second');
});

test('nothing is left of a deleted account, and its owner can open a new one', async () => {
  const service = testService();
  const { ask, token, post, code, user, dataFolder, signIn, notices } = await guardian(service);
  // The second account shares statistics with the first and must come through the deletion
  // unharmed.
  const other = await guardian(service, newPhone);
  const shared = await ask('/api/v1/learning/statistics/sharing/codes', {
    token,
    body: { consentVersion: 'statistics-sharing-v1' },
  });
  await ask('/api/v1/learning/statistics/sharing/accept', { token: other.token, body: { code: shared.body.data.code } });
  await ask('/api/user/profile', { method: 'PUT', token, body: { username: 'Grandma Bear' } });
  const picture = new FormData();
  picture.append('file', jpeg('a face'), 'me.jpg');
  await ask('/api/user/avatar', { token, body: picture });
  // Support has a token of its own, so the attachment below is stored under a different session
  // than the picture.
  const support = (await ask('/api/support/session', { token, body: { scene: 'feedback' } })).body.data.accessToken;
  const letter = new FormData();
  letter.append('file', new Blob(['dear support']), 'letter.txt');
  await ask('/api/support/v1/conversation/attachments', { token: support, body: letter });
  const tablet = await signIn();
  // Makes sure that these traces were on disk at all. Otherwise their absence later would prove
  // nothing.
  for (const trace of ['Grandma Bear', 'dear support']) expect(written(dataFolder)).toContain(trace);

  // Being signed in isn't enough: without a code nothing is deleted.
  expect((await post('account/deletion', { provider: 'SMS' })).body.errorCode).toBe('ACCOUNT_DELETION_REAUTH_REQUIRED');
  await post('account/deletion/sms-code');
  expect((await post('account/deletion', { provider: 'SMS', phoneCode: code() })).status).toBe(200);

  const left = written(dataFolder);
  // The id is looked for as the start of a string and as a plain number. With an id of 10001 that
  // finds both "10001 in a key and :10001 in a value, but not the same digits in the middle of
  // another number.
  for (const trace of ['Grandma Bear', 'dear support', phone, 'a face', `"${user.id}`, `:${user.id}`])
    expect(left).not.toContain(trace);
  expect(left).toContain(newPhone);
  // Both sessions end, including the one that asked for the deletion.
  for (const gone of [token, tablet.token]) expect((await ask('/api/user/profile', { token: gone })).status).toBe(401);
  // The message still goes out, though the account with its number has been removed by then.
  expect(notices.at(-1)).toContain('已删除');
  expect((await signIn()).user.id).not.toBe(user.id);

  // The rewritten journal can be continued.
  service.close();
  // A second service reads the same folder from the start, after the first has let go of it. It
  // finds the other account only if the journal is still whole.
  const again = testService({ dataFolder });
  expect((await again.signIn(newPhone)).user.id).toBe(other.user.id);
});

test('requests that arrive while an account is deleted leave nothing behind', async () => {
  const { ask, token, post, code, dataFolder } = await guardian();
  const form = new FormData();
  form.append('file', jpeg('a face'), 'me.jpg');
  // A Response encodes the form, which yields the raw bytes and the matching boundary in the
  // content type. Both are needed to send the form in pieces.
  const whole = new Response(form);
  const bytes = new Uint8Array(await whole.clone().arrayBuffer());
  // The stream calls start while it is being constructed, so the real function has replaced this
  // one before the request is made.
  let finish = (): void => undefined;
  const slow = new ReadableStream({
    start(controller) {
      // Twenty bytes are enough to begin the upload but not to complete it, so it hangs until
      // finish is called.
      controller.enqueue(bytes.slice(0, 20));
      finish = () => (controller.enqueue(bytes.slice(20)), controller.close());
    },
  });
  const headers = { 'Content-Type': whole.headers.get('content-type') ?? '', 'Content-Length': String(bytes.length) };
  // Not awaited on purpose: the deletion has to run while this request is still waiting for its
  // body.
  const late = ask('/api/user/avatar', { token, body: slow, headers });
  await post('account/deletion/sms-code');
  expect((await post('account/deletion', { provider: 'SMS', phoneCode: code() })).status).toBe(200);
  finish();
  // The token was valid when the upload began. What counts is that the account is gone once the
  // whole picture has arrived.
  expect((await late).status).toBe(401);
  expect(written(dataFolder)).not.toContain('a face');
});

test('a stranger who borrows the tablet can neither add a way into the account nor delete it with one of their own', async () => {
  const mine = await guardian();
  const { post, link, get, ask } = mine;
  // A second account on the same service, opened through WeChat and without a phone.
  const { token } = (await enterByWechat(mine, 'ben')).body.data;
  // Right after the sign-in this is allowed, and it prepares a linked person for the deletion
  // below.
  await link('anna');
  // Eleven minutes are too long after a sign-in to change the ways in, though the session itself
  // goes on, as the list read below shows.
  vi.advanceTimersByTime(11 * 60_000);
  const late = { status: 403, body: { errorCode: 'IDENTITY_REAUTH_REQUIRED' } };
  expect(await link('mei')).toMatchObject(late);
  expect(await post(`account/identities/${(await get('account/identities'))[1].id}/primary`)).toMatchObject(late);
  expect(await ask('/api/user/profile/phone/send-code', { token, body: { phone: newPhone } })).toMatchObject(late);

  const { code } = (await ask('/api/played/WECHAT/codes', { body: { person: 'anna' } })).body.data;
  // Anna is linked and her code is genuine, but she was added after the phone. Being linked isn't
  // enough to prove who owns the account.
  expect((await post('account/deletion', { provider: 'WECHAT', code })).body.errorCode).toBe('ACCOUNT_DELETION_REAUTH_FAILED');
  // A new sign-in by the phone makes the same change possible again. It is the new token that
  // counts, so the old one isn't used here.
  const again = await mine.signIn();
  const wechat = (await get('account/identities'))[1].id;
  expect((await ask(`/api/user/account/identities/${wechat}/primary`, { token: again.token, method: 'POST' })).status).toBe(200);
});

test('a stranger who links a WeChat of their own right after a sign-in can’t unlink the family’s with it', async () => {
  const mine = await guardian();
  const { user, token } = (await enterByWechat(mine, 'anna')).body.data;
  const post = (path: string, body?: unknown) => mine.ask(path, { token, method: 'POST', body });
  const codeOf = async (person: string) => (await mine.ask('/api/played/WECHAT/codes', { body: { person } })).body.data.code;
  // Names only the provider. Which of several WeChat persons goes is decided by whose code comes
  // along.
  const unlink = async (person: string) =>
    post('/api/user/account/identities/provider/WECHAT/unbind', { provider: 'WECHAT', code: await codeOf(person) });
  await post('/api/auth/wechat/bind', { code: await codeOf('ben') });
  await post('/api/user/profile/phone/send-code', { phone: newPhone });
  await post('/api/user/profile/phone/verify', { code: mine.codes.get(newPhone) });
  await post('/api/user/account/identities/sms/bind/send-code');
  // The account now has three ways in, in this order: anna, ben and SMS.
  await post('/api/user/account/identities/sms/bind', { phoneCode: mine.codes.get(newPhone) });
  const ways = (await mine.ask('/api/user/account/identities', { token })).body.data;
  // Makes SMS primary. As long as anna was first, she would have been kept for being primary, and
  // the test would say nothing about the code.
  await post(`/api/user/account/identities/${ways.at(-1).id}/primary`);

  expect((await unlink('ben')).status).toBe(200);
  // Ben is no longer linked, so his code matches no way in. It must not fall back to the other
  // WeChat person.
  expect((await unlink('ben')).body.errorCode).toBe('IDENTITY_REAUTH_FAILED');
  expect((await enterByWechat(mine, 'anna')).body.data.user.id).toBe(user.id);
});

test('an Apple ID that isn’t linked is called the wrong one', async () => {
  const { ask, post } = await guardian();
  const { code } = (await ask('/api/played/APPLE/codes', { body: { person: 'anna' } })).body.data;
  // The code is good and names a person, but the account has no such Apple identity. That gives a
  // more exact refusal than the general one for a failed proof.
  const refused = await post('account/deletion', { provider: 'APPLE', authorizationCode: code });
  expect(refused.body.errorCode).toBe('APPLE_IDENTITY_MISMATCH');
});

test('adding the phone of another user and deleting the account gives no new tries at that user’s codes', async () => {
  const service = testService();
  const victim = '13700137000';
  const code = async () => (await service.ask('/api/played/WECHAT/codes', { body: { person: 'ben' } })).body.data.code;
  const ask = () => service.ask('/api/auth/sms/send', { body: { phone: victim } });
  // Nine codes are sent, a minute apart: the clock moves by 60,000 ms in each round.
  for (let day = 0; day < 9; day++) {
    expect((await ask()).status).toBe(200);
    vi.advanceTimersByTime(60_000);
  }
  const { token } = (await enterByWechat(service, 'ben')).body.data;
  // The number is added to ben's account but not proven, so the account's verified phone stays
  // null.
  await service.ask('/api/user/profile/phone/send-code', { token, body: { phone: victim } });
  await service.ask('/api/user/account/deletion', { token, body: { provider: 'WECHAT', code: await code() } });
  // Had the deletion cleared what is kept about the number, this request would get 200 like the
  // nine before it.
  expect((await ask()).status).toBe(429);
});

async function leaveFor(service: Awaited<ReturnType<typeof guardian>>, body: object, person: string) {
  // The visit is opened with the challenge, and the verifier is shown only when the ticket is
  // redeemed. The two constants belong together: whoever changes one has to change the other.
  const verifier = 'v'.repeat(43);
  const codeChallenge = '7w_YNF9DSfIdPf_pRjSq646_kPr-2-o9NAl16JGghdM';
  const returnTo = 'http://localhost:8096/login/wechat/callback';
  const visit = await service.ask('/api/played/WECHAT/visits', {
    token: service.token,
    body: { codeChallenge, returnTo, ...body },
  });
  const form = new FormData();
  form.append('person', person);
  // Choosing a person on the played page answers with a redirect. It isn't followed, since its
  // address already carries the ticket and the flow id.
  const back = await service.ask(visit.body.data.address, { method: 'POST', body: form });
  const parameters = new URL(back.headers.get('location') ?? '').searchParams;
  // Has the shape of the body that completes a visit, so a test can send it as it is or swap a
  // single field.
  return {
    provider: 'WECHAT',
    authTicket: parameters.get('auth_ticket'),
    flowId: parameters.get('flowId'),
    codeVerifier: verifier,
  };
}

test('a ticket from a provider’s page counts once, for the user who left with its proof key', async () => {
  const mine = await guardian();
  const complete = (body: object, token: string | undefined = mine.token) =>
    mine.ask('/api/auth/social/web/complete', { token, body });
  const bind = { purpose: 'BIND_IDENTITY' };
  const other = await guardian(mine, newPhone);
  // The ticket is real, but the verifier doesn't fit the challenge given when the visit began.
  expect((await complete({ ...(await leaveFor(mine, bind, 'anna')), codeVerifier: 'x'.repeat(43) })).status).toBe(400);
  expect((await complete(await leaveFor(mine, bind, 'anna'), other.token)).status).toBe(403);
  // Neither without a proof key nor with that of another visit.
  const read = await leaveFor(mine, bind, 'anna');
  expect((await mine.ask('/api/auth/wechat/login', { body: { code: read.authTicket } })).status).toBe(400);
  const { authTicket } = await leaveFor(mine, bind, 'anna');
  // Both visits use the same verifier, so what doesn't fit here is the ticket of one with the flow
  // id of the other.
  expect((await complete({ ...(await leaveFor(mine, bind, 'ben')), authTicket })).status).toBe(400);
  const ticket = await leaveFor(mine, bind, 'anna');
  expect((await complete(ticket)).body.data).toMatchObject({ user: { id: mine.user.id }, refreshToken: expect.any(String) });
  expect((await complete(ticket)).status).toBe(400);
  // The answer with the new tokens may get lost.
  const { refreshToken } = mine;
  expect((await mine.ask('/api/auth/token/refresh', { body: { refreshToken } })).status).toBe(200);
  // Anna appears once and ben not at all: none of the refused attempts linked anybody.
  expect(await mine.ways()).toEqual(['SMS', 'WECHAT']);

  const proof = { purpose: 'REAUTHENTICATE', operation: 'DELETE_ACCOUNT' };
  expect((await complete(await leaveFor(mine, proof, 'ben'))).body.errorCode).toBe('IDENTITY_REAUTH_FAILED');
  // Ben's failed attempt must leave no proof behind that a deletion without a code could use.
  expect((await mine.post('account/deletion', { provider: 'WECHAT' })).status).toBe(403);
  await complete(await leaveFor(mine, proof, 'anna'));
  // A proof counts for the operation it was made for. This one is for the deletion, so unlinking
  // finds none.
  expect((await mine.post('account/identities/provider/WECHAT/unbind', { provider: 'WECHAT' })).status).toBe(403);
  // The phone was there before.
  expect((await mine.post('account/deletion', { provider: 'WECHAT' })).body.errorCode).toBe('ACCOUNT_DELETION_REAUTH_FAILED');

  // The same service under ben's session. Ben opened this account himself, so his proof is enough
  // to delete it, without a code in the request.
  const ben = { ...mine, token: (await enterByWechat(mine, 'ben')).body.data.token };
  await complete(await leaveFor(ben, proof, 'ben'), ben.token);
  const deletion = await mine.ask('/api/user/account/deletion', { token: ben.token, body: { provider: 'WECHAT' } });
  expect(deletion.status).toBe(200);
});
