/** A text without the one pair of quotation marks around it. */
function stripEnclosingQuotes(text: string): string {
  const trimmed = text.trim();
  const quoted = trimmed.length > 1 && (/^“[^]*”$/.test(trimmed) || /^"[^]*"$/.test(trimmed));
  return quoted ? trimmed.slice(1, -1).trim() : trimmed;
}

/** The translation, unless the book explains itself in English and only says the sentence again. */
export function unquoteForComparison(english: string | null, translation: string | null, locale: string): string | null {
  const repeats =
    locale === 'en' &&
    english !== null &&
    translation !== null &&
    stripEnclosingQuotes(english) === stripEnclosingQuotes(translation);
  return repeats ? null : translation;
}
