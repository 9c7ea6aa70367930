import type { Texts } from '../l10n/texts';

/** When a book was opened, as one says it: "31 minutes ago", "yesterday", "on 3 May". */
export function recentVisitTimeText(visitedAt: Date, text: Texts, now = new Date()): string {
  const minutes = Math.floor((now.getTime() - visitedAt.getTime()) / 60_000);
  if (minutes === 0) return text.bookshelf.visitedJustNow;
  if (minutes > 0 && minutes < 60) return text.bookshelf.visitedMinutesAgo({ count: minutes });
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (visitedAt.toDateString() === now.toDateString()) return text.bookshelf.visitedToday;
  if (visitedAt.toDateString() === yesterday.toDateString()) return text.bookshelf.visitedYesterday;
  const sameYear = visitedAt.getFullYear() === now.getFullYear();
  const date = new Intl.DateTimeFormat(text.locale, { month: 'short', day: 'numeric', ...(sameYear ? {} : { year: 'numeric' }) });
  return text.bookshelf.visitedOn({ date: date.format(visitedAt) });
}
