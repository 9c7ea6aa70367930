import { createHash } from 'node:crypto';
import type { Explained } from '../library/book-source';
import { type Book, locales } from '../library/library';
import type { StorySentence, StoryWord } from '../library/story';
import type { Piece } from '../practice/exercise';
import type { BookExercises, Exercises } from '../practice/exercises';
import type { Place } from './meant-here';

interface Text {
  readonly text: string;
  readonly explained?: Explained;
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

const hashOf = (text: string): string => `sha256:${createHash('sha256').update(text).digest('hex')}`;

/** Every text of a book in which words can be tapped, by the names that the app gives it. */
function textsIn(book: Book, exercises: Exercises): ReadonlyMap<string, Text | StorySentence> {
  const known = textsOfBooks.get(book);
  if (known) return known;
  // Where two texts are the same, the later one has the better translation.
  const texts = new Map<string, Text | StorySentence>(
    [...textsOfExercises(exercises.of(book)), ...explainedTexts(book.source), ...taughtWords(book), ...book.story].map((text) => [
      hashOf(text.text),
      text,
    ]),
  );
  for (const sentence of book.story) texts.set(`sentence:${sentence.id}`, sentence);
  textsOfBooks.set(book, texts);
  return texts;
}

function textsOfExercises({ modules }: BookExercises): readonly Text[] {
  return modules.flatMap((module) =>
    module.exercises.flatMap(({ shown }) =>
      locales.flatMap((locale) => {
        const { prompt: text = '', options = [] } = shown(locale) as { readonly prompt?: string; readonly options?: Piece[] };
        return [{ text }, ...options];
      }),
    ),
  );
}

function explainedTexts(part: unknown): readonly Text[] {
  if (typeof part !== 'object' || part === null) return [];
  const { question, text = question, explained } = part as Partial<Text> & { readonly question?: string };
  const own = text !== undefined && explained ? [{ text, explained }] : [];
  return [...own, ...Object.values(part).flatMap(explainedTexts)];
}

/** On the card of a word, its headword and its form in the story can be tapped. */
function taughtWords({ studyItems }: Book): readonly Text[] {
  return studyItems.flatMap((item) =>
    item.section === 'word'
      ? [item.source.word, item.shown.inStory].map((text) => ({ text, explained: item.source.meaning }))
      : [],
  );
}

/** A word that the app names by its text, not by its place in the story; undefined when the book has no such text. */
export function placeInText(book: Book, exercises: Exercises, sourceId: string, written: string): Place | undefined {
  const found = textsIn(book, exercises).get(sourceId);
  if (!found) return undefined;
  if ('words' in found) {
    const word = found.words.find(({ surfaceWord }) => surfaceWord === written);
    return word && placeInStory(found, word);
  }
  const { text, explained } = found;
  const word = written.replaceAll(/[^\w\s]/g, String.raw`\$&`);
  const start = text.search(new RegExp(String.raw`(?<![A-Za-z])${word}(?![A-Za-z])`, 'i'));
  return start < 0 ? undefined : { sentence: text, start, translations: explained ? textsOf(explained) : [], glosses: [] };
}
