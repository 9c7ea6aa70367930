export interface Count {
  count: number;
}

/** For English, German, Spanish and Italian. Chinese, Japanese and Korean have one form and need no call. */
export function plural(count: number, one: string, other: string): string {
  return count === 1 ? one : other;
}

/** French and Portuguese say "0 book": the first form must show the number, for it also serves none. */
export function pluralWithSingularZero(count: number, one: string, other: string): string {
  return count === 0 || count === 1 ? one : other;
}
