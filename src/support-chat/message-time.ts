import type { Texts } from '../l10n/texts';

type ChatTexts = Pick<Texts<'support-chat'>['supportChat'], 'yesterdayAt'>;

const two = (number: number) => String(number).padStart(2, '0');

/** When a message was sent, as short as it can be said today. */
export function formatMessageTime(sentTime: number, text: ChatTexts, now = new Date()): string {
  const sent = new Date(sentTime);
  const time = `${two(sent.getHours())}:${two(sent.getMinutes())}`;
  const isDay = (daysAgo: number) =>
    sent.toDateString() === new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo).toDateString();
  if (isDay(0)) return time;
  if (isDay(1)) return text.yesterdayAt({ time });
  const date = `${two(sent.getMonth() + 1)}-${two(sent.getDate())}`;
  return `${sent.getFullYear() === now.getFullYear() ? '' : `${sent.getFullYear()}-`}${date} ${time}`;
}

/** Whether a message tells its time: the newest one does, and each one that was followed by a pause. */
export function timeLabelWanted(sentTime: number, nextSentTime: number | null): boolean {
  return nextSentTime === null || Math.abs(Math.trunc((nextSentTime - sentTime) / 60_000)) >= 5;
}
