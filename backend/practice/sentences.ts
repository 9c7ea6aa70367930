import type { Book } from '../library/library';
import { placeOfWords } from '../library/place-of-words';

/** The sentence without some of its words; nothing when they are all it has, or stand in it twice. */
export function withoutWords(text: string, words: string): { readonly prompt: string; readonly atStart: boolean } | undefined {
  const start = placeOfWords(text, words);
  const end = start + words.length;
  const rest = text.slice(0, Math.max(0, start)) + text.slice(end);
  if (start < 0 || !/[a-z]/i.test(rest) || placeOfWords(rest.toLowerCase(), words.toLowerCase()) >= 0) return undefined;
  return {
    prompt: `${text.slice(0, start)}_____${text.slice(end)}`,
    atStart: /(^|[.!?…][”"]?\s*)[“"]?$/.test(text.slice(0, start)),
  };
}

/**
 * Words from one sentence written as another needs them, so that a capital doesn't tell which ones are right.
 * Names and “I” are those that the book never writes small.
 */
export function capitals(book: Book): (words: string, atStart: boolean) => string {
  const small = new Set(JSON.stringify(book.source).match(/\b[a-z]+(?:['’-][a-z]+)*\b/g));
  return (words, atStart) => {
    const first = /^[A-Za-z'’-]+/.exec(words)?.[0] ?? '';
    if (atStart) return words.charAt(0).toUpperCase() + words.slice(1);
    return small.has(first.toLowerCase()) ? first.toLowerCase() + words.slice(first.length) : words;
  };
}

const ends = [
  /(?<=[.!?…]["”]?)(?<!\b(?:Mr|Mrs|Ms|Dr|St)\.)\s+/,
  /(?<=,”)\s+|(?<=,)\s+(?=“)/,
  /(?<=[。！？][”」]?)(?![”」])\s*/,
  /(?<=，”)|(?<=，)(?=“)|(?<=」)(?=と)/,
];

/** The sentences of a text, in English or another language. Quoted speech is one, and the words that name the speaker are another. */
export const sentencesOf = (text: string): string[] =>
  text
    .split(new RegExp(ends.map(({ source }) => source).join('|'), 'u'))
    .filter((part) => part !== '')
    .map((part) => part.replace(/,(?=”?$)/, '.').replace(/，(?=”?$)/, '。'));

const piecesAtLeast = 4;
const piecesAtMost = 5;
/** Words that belong to the next one. */
const leading =
  /^(a|an|the|my|your|his|her|our|their|its|this|that|to|of|in|on|by|for|at|with|from|into|over|up|down|and|but|so|too|very|is|are|was|ice)$/i;

/**
 * A sentence in five pieces, cut where a reader would pause; nothing for one with less than four words. The capital and the full
 * stop tell the first piece and the last. With four pieces only two orders would be left: those have to do without the capital.
 */
export function piecesOf(sentence: string, written: ReturnType<typeof capitals>): readonly string[] | undefined {
  const pieces: string[] = [];
  for (const word of sentence.replaceAll(/[“”"]/g, '').split(' ')) {
    const last = pieces.at(-1)?.split(' ').at(-1) ?? '';
    if (leading.test(last)) pieces.push(`${pieces.pop() ?? ''} ${word}`);
    else pieces.push(word);
  }
  while (pieces.length < piecesAtMost) {
    const longest = pieces.filter((piece) => piece.includes(' ')).toSorted((a, b) => b.length - a.length)[0];
    if (!longest) break;
    const [first = '', ...others] = longest.split(' ');
    pieces.splice(pieces.indexOf(longest), 1, first, others.join(' '));
  }
  while (pieces.length > piecesAtMost) {
    const lengths = pieces
      .slice(1)
      .map((piece, before) => `${pieces[before] ?? ''} ${piece}`.length + (/[,;:]$/.test(pieces[before] ?? '') ? 100 : 0));
    const shortest = lengths.indexOf(Math.min(...lengths));
    pieces.splice(shortest, 2, `${pieces[shortest] ?? ''} ${pieces[shortest + 1] ?? ''}`);
  }
  if (pieces.length < piecesAtLeast || couldSwap(pieces)) return undefined;
  if (pieces.length === piecesAtMost) return pieces;
  const first = written(pieces[0] ?? '', false);
  return /^[A-Z]/.test(first) ? undefined : pieces.with(0, first);
}

/** “on Friday,” and “on Saturday,” fit each other's place: then two orders would be right. */
function couldSwap(pieces: readonly string[]): boolean {
  const shapes = pieces.map((piece) => `${piece.toLowerCase().split(' ')[0] ?? ''} ${/[^a-z]*$/i.exec(piece)?.[0] ?? ''}`);
  return new Set(shapes).size < shapes.length;
}
