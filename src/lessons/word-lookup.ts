import type { Texts } from '../l10n/texts';

/** A word that a child wants to know more about, and where it was met. */
export interface WordLookup {
  readonly word: string;
  readonly sentence: string;
  readonly translation: string;
  /** The word's place in the book, when it is known. */
  readonly readerWordId?: string;
  /** What the service knows the word by, when that isn't the text of the sentence. */
  readonly source?: { readonly sentenceId: string } | { readonly text: string };
  /** Which kind of text it stands in; without one, a word with a place is from the story and any other from an example. */
  readonly context?: keyof Texts<'dictionary'>['dictionary']['lookupContexts'];
  /** For a form of the story: the word that it comes from, and how. */
  readonly form?: { readonly headword: string; readonly relation: string | null };
}
