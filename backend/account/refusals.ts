import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { type Message, Refusal } from '../server/answers';

const reasons = {
  ACCOUNT_DELETION_REAUTH_REQUIRED: [
    403,
    '删除账号前，请先验证身份',
    'Please verify that it’s you before you delete the account',
  ],
  ACCOUNT_DELETION_REAUTH_FAILED: [
    403,
    '身份验证失败，请使用手机号，或此账号最早的登录方式',
    'Use the phone number, or the way to sign in that this account has had longest',
  ],
  APPLE_IDENTITY_MISMATCH: [403, '该 Apple ID 未绑定此账号', 'This Apple ID isn’t linked to this account'],
  IDENTITY_LAST_UNBIND_FORBIDDEN: [409, '请至少保留一种登录方式', 'Keep at least one way to sign in'],
  IDENTITY_PRIMARY_UNBIND_FORBIDDEN: [
    409,
    '请先将其他登录方式设为主登录方式',
    'Make another way to sign in the primary one first',
  ],
  IDENTITY_REAUTH_REQUIRED: [403, '请重新登录，然后马上再试一次', 'Please sign in again, and then try this once more right away'],
  IDENTITY_REAUTH_FAILED: [403, '验证失败，请使用此账号已绑定的登录方式', 'That isn’t linked to this account'],
  IDENTITY_NOT_FOUND: [404, '登录方式不存在', 'There is no such way to sign in'],
  IDENTITY_UNBIND_UNSUPPORTED: [400, '该登录方式不能在这里解绑', 'This way to sign in can’t be unlinked here'],
  IDENTITY_OCCUPIED_ACTIVE: [409, '该登录方式已绑定其他账号', 'This way to sign in belongs to another account'],
  PHONE_NOT_BOUND: [409, '请先验证手机号', 'Please verify a phone number first'],
  SMS_LOGIN_DISABLED: [
    403,
    '该手机号已关闭短信登录。请用其他方式登录，再重新开启。',
    'SMS sign-in is off for this number. Sign in another way and turn it back on.',
  ],
  PHONE_CHANGE_SAME_PHONE: [400, '新手机号不能与当前手机号相同', 'This is your number already'],
  PHONE_CHANGE_TARGET_OCCUPIED: [409, '该手机号已被其他账号使用', 'This number is used by another account'],
  PHONE_CHANGE_REQUEST_NOT_FOUND: [
    404,
    '更换请求不存在或已失效，请重新开始',
    'This change doesn’t exist any more. Please start again',
  ],
  PHONE_CHANGE_REQUEST_MISMATCH: [
    409,
    '更换请求已更新，请刷新后重试',
    'This change is out of date. Please refresh and try again',
  ],
  PHONE_CHANGE_PENDING_EXPIRED: [410, '更换已超时，请重新开始', 'This change took too long. Please start again'],
} as const satisfies Record<string, readonly [ContentfulStatusCode, Message['zh'], Message['en']]>;

/** What the account pages are refused, by the names under which apps have their own words for it. */
export function refusal(code: keyof typeof reasons): Refusal {
  const [status, zh, en] = reasons[code];
  return new Refusal(status, code, { zh, en });
}
