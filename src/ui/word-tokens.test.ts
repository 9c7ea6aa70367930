import { expect, test } from 'vitest';
import { cutText, faultOfTokens, highlightedRanges, isSingleWord, rangesOfWord, tokenizeWords } from './word-tokens';

test.each([
  ["Don't stop", false, ["Don't", 'stop']],
  ["'tis the dogs' 3D rock'n'roll", false, ['tis', 'the', 'dogs', 'D', "rock'n'roll"]],
  ['café au lait', false, ['caf', 'au', 'lait']],
  ['café au lait', true, ['café', 'au', 'lait']],
  ['1 + 2 = 3', true, []],
])('the words of %j', (text, accented, words) => {
  expect(tokenizeWords(text, accented).map((token) => token.text)).toEqual(words);
});

test('only a word by itself is a single word', () => {
  expect(['mother-in-law', 'two words', 'stop.', 'é'].map(isSingleWord)).toEqual([true, false, false, true]);
});

test('a highlight may begin inside a word: both halves are still that word', () => {
  const text = 'The kite flies.';
  const pieces = cutText(text, tokenizeWords(text), [
    { start: 4, end: 6 },
    { start: 9, end: 99 },
  ]);
  expect(pieces.map(({ start, end, token, highlighted }) => [text.slice(start, end), token?.text ?? null, highlighted])).toEqual([
    ['The', 'The', false],
    [' ', null, false],
    ['ki', 'kite', true],
    ['te', 'kite', false],
    [' ', null, false],
    ['flies', 'flies', false],
    ['.', null, false],
  ]);
});

test('words that do not stand where they say they do are not trusted', () => {
  const text = 'The cats ran.';
  expect(faultOfTokens(text, tokenizeWords(text))).toBeNull();
  expect(faultOfTokens(text, [{ text: 'cat', start: 4, end: 8 }])).toContain('不一致');
  expect(
    faultOfTokens(text, [
      { text: 'cats', start: 4, end: 8 },
      { text: 's ran', start: 7, end: 12 },
    ]),
  ).toContain('重叠');
});

test('emphasis comes from the segments or from the word, in whatever case', () => {
  expect(
    highlightedRanges([
      { text: 'The ', highlighted: false },
      { text: 'cats', highlighted: true },
    ]),
  ).toEqual([{ start: 4, end: 8 }]);
});

test.each([
  ['The other, then THE.', ' the ', ['The', 'THE']],
  ['A well-known well, a well–known one', 'well', ['well', 'well']],
  ['My T-shirt’s red, my T-shirt is blue.', 't-shirt', ['T-shirt']],
  ['I don’t know.', 'don', []],
  ['What?', ' ', []],
])('in %j the word %j stands out wherever it is a word', (text, word, found) => {
  expect(rangesOfWord(text, word).map(({ start, end }) => text.slice(start, end))).toEqual(found);
});
