/**
 * Where `words` stands in `text` as whole words, from `from` on; -1 when it does not.
 * "ate" stands in "I ate it", not in "a plate".
 */
export function placeOfWords(text: string, words: string, from = 0): number {
  if (words === '') return -1;
  const letter = /[A-Za-z]/;
  for (let at = text.indexOf(words, from); at >= 0; at = text.indexOf(words, at + 1)) {
    const end = at + words.length;
    const startsInside = letter.test(words.charAt(0)) && letter.test(text.charAt(at - 1));
    const endsInside = letter.test(words.charAt(words.length - 1)) && letter.test(text.charAt(end));
    if (!startsInside && !endsInside) return at;
  }
  return -1;
}
