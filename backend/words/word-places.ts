import { createHash } from 'node:crypto';
import type { Explained } from '../library/book-source';
import type { Book } from '../library/library';
import type { StorySentence, StoryWord } from '../library/story';
import type { Place } from './meant-here';

interface Text {
  readonly text: string;
  readonly explained: Explained;
}

const textsOf = (explained: Explained): readonly string[] => [explained['zh-Hans'], explained.ja ?? ''];

export function readerWordOf(book: Book, readerWordId: string): { sentence: StorySentence; word: StoryWord } | undefined {
  for (const sentence of book.story) {
    const word = sentence.words.find((candidate) => candidate.readerWordId === readerWordId);
    if (word) return { sentence, word };
  }
  return undefined;
}

export function placeInStory({ text, explained, hints }: StorySentence, word: StoryWord): Place {
  const glosses = hints.filter(({ words }) => words.includes(word)).flatMap(({ gloss }) => textsOf(gloss));
  return { sentence: text, start: word.start, translations: textsOf(explained), glosses };
}

const textsOfBooks = new WeakMap<Book, ReadonlyMap<string, Text | StorySentence>>();

/** Every explained text of a book by the two names that the app may give it. */
function textsIn(book: Book): ReadonlyMap<string, Text | StorySentence> {
  const known = textsOfBooks.get(book);
  if (known) return known;
  const texts = new Map<string, Text | StorySentence>();
  const hashOf = (text: string): string => `sha256:${createHash('sha256').update(text).digest('hex')}`;
  const collect = (part: unknown): void => {
    if (typeof part !== 'object' || part === null) return;
    const { question, text = question, explained } = part as Partial<Text> & { readonly question?: string };
    if (typeof text === 'string' && typeof explained === 'object') texts.set(hashOf(text), { text, explained });
    for (const value of Object.values(part)) collect(value);
  };
  collect(book.source);
  for (const sentence of book.story) {
    texts.set(`sentence:${sentence.id}`, sentence);
    texts.set(hashOf(sentence.text), sentence);
  }
  textsOfBooks.set(book, texts);
  return texts;
}

/** A word tapped in an example, an exercise or a sentence of the story, as far as the book has that text. */
export function placeInText(book: Book, sourceId: string, written: string): Place | undefined {
  const found = textsIn(book).get(sourceId);
  if (!found) return undefined;
  if ('words' in found) {
    const word = found.words.find(({ surfaceWord }) => surfaceWord === written);
    return word && placeInStory(found, word);
  }
  const at = new RegExp(String.raw`(?<![A-Za-z])${written.replaceAll(/[^\w\s]/g, String.raw`\$&`)}(?![A-Za-z])`, 'i').exec(
    found.text,
  );
  return at ? { sentence: found.text, start: at.index, translations: textsOf(found.explained), glosses: [] } : undefined;
}
