import { FormatError } from '../base/errors';
import { list, looseText, object, optional, text, type Read, type Reader } from '../base/json';

/** A JSON number of any size. Text isn't accepted. */
const notificationId: Reader<string> = (value, path) => {
  if (typeof value === 'bigint') return String(value);
  if (typeof value === 'number') return String(Math.trunc(value));
  if (value === undefined || value === null) return '0';
  throw new FormatError(`${path ?? 'document'}: expected a number`);
};

const time = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d)?)(?:\.(\d+))?\s*(Z|[+-]\d\d:?\d\d)?)?$/i;

/** The moment of a text that has a time; one without a zone means the device's own. Null for anything else. */
export const parseNotificationTime: Reader<number | null> = (value) => {
  const [, date, hours = '00:00', fraction, zone = ''] = time.exec(typeof value === 'string' ? value.trim() : '') ?? [];
  if (date === undefined) return null;
  const written = `${date}T${hours}${fraction ? `.${fraction.slice(0, 3)}` : ''}${zone.replace(/(\d\d):?(\d\d)$/, '$1:$2').toUpperCase()}`;
  const moment = Date.parse(written);
  return Number.isNaN(moment) ? null : moment;
};

export const userNotification = object({
  id: notificationId,
  title: looseText,
  /** Markdown. */
  content: looseText,
  sourceType: optional(text),
  senderUsername: looseText,
  publishTime: parseNotificationTime,
  isRead: (value) => value === true,
});
export type UserNotification = Read<typeof userNotification>;

export const timelinePage = object({ records: list(userNotification), nextCursor: optional(text) });

/** A whole number from 0 on, also when it was sent as text. */
export const unreadCount: Reader<number> = (value) => {
  const written = typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
  if (!/^\d+$/.test(written)) throw new FormatError('Invalid unread count');
  return Number(written);
};
