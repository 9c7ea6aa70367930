export interface Count {
  count: number;
}

/** For English, German, Spanish and Italian. Chinese, Japanese and Korean have one form and need no call. Points come written. */
export function plural(count: number | string, one: string, other: string): string {
  return String(count) === '1' ? one : other;
}

/** French and Portuguese say "0 book" and "1,5 book": the first form must show the number, for it serves all below two. */
export function pluralWithSingularZero(count: number | string, one: string, other: string): string {
  return Number.parseInt(String(count), 10) < 2 ? one : other;
}
