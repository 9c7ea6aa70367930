import type { Context } from 'hono';
import type { Backend } from '../backend';
import { languageOf, type Message } from '../server/answers';
import { maskedPhone } from './accounts';

const providers: Readonly<Record<string, Message>> = {
  WECHAT: { zh: '微信', en: 'WeChat' },
  HUAWEI: { zh: '华为账号', en: 'HUAWEI ID' },
  SMS: { zh: '短信', en: 'SMS' },
};

const providerName = (provider: string): Message => providers[provider] ?? { zh: provider, en: provider };

/** Changes that the owner is told of, because a stranger may hold the family's tablet. */
export const notices = {
  linked(provider: string): Message {
    const { zh, en } = providerName(provider);
    return { zh: `您的账号已开启${zh}登录。`, en: `${en} can now sign in to your account.` };
  },
  unlinked(provider: string): Message {
    const { zh, en } = providerName(provider);
    return { zh: `您的账号已关闭${zh}登录。`, en: `${en} can no longer sign in to your account.` };
  },
  primary(provider: string): Message {
    const { zh, en } = providerName(provider);
    return { zh: `您账号的主登录方式已改为${zh}。`, en: `${en} is now the primary way to sign in to your account.` };
  },
  phoneChanged: (phone: string): Message => ({
    zh: `您账号的手机号已改为 ${maskedPhone(phone)}。`,
    en: `The phone number of your account is now ${maskedPhone(phone)}.`,
  }),
  deleted: (): Message => ({
    zh: '您的账号和学习记录已删除。',
    en: 'Your account and its learning records have been deleted.',
  }),
};

/** Tells the owner by a text message. Accounts without a phone get none. */
export function notify({ sendSms }: Backend, c: Context, phone: string | null, notice: Message): void {
  if (phone === null) return;
  const suffix = { zh: '如非本人操作，请尽快联系客服。', en: ' If that wasn’t you, contact support at once.' };
  const language = languageOf(c);
  sendSms(phone, `Fennostrada: ${notice[language]}${suffix[language]}`);
}
