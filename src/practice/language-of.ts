/** English stands among explanations in other languages. Whoever reads it aloud must know which is which. */
export function languageOf(text: string, locale: string): string {
  return /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text) ? locale : 'en';
}
