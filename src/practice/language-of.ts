/** English stands among explanations in other languages. Screen readers need to know which is which. */
export function languageOf(text: string, locale: string): string {
  return /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text) ? locale : 'en';
}
