import { createHmac, timingSafeEqual } from 'node:crypto';
import type { Backend } from '../backend';
import type { Book } from '../library/library';
import type { StudyItem } from '../library/study-items';
import { notFound, Refusal, revisionChanged } from '../server/answers';
import type { User } from '../server/sessions';
import type { Dictionary } from './dictionary';
import type { Entry } from './entry';
import { type KeptSource, nameOfSource, type SourceRef, sourcesOf, stateOf } from './kept-words';
import { meantHere } from './meant-here';
import { placeInStory, readerWordOf } from './word-places';

type Tools = Pick<Backend, 'library' | 'store'> & { readonly dictionary: Dictionary };

/** Dictionary entries are named so, to tell them from the items of books. */
const entryPrefix = 'entry:';

export const refOfEntry = (entry: Entry): SourceRef => ({
  sourceType: 'DICTIONARY',
  bookKey: null,
  revisionId: null,
  sourceRefId: entryPrefix + entry.key,
});

/** Shows that this user was given this entry by the dictionary. */
export function captureTokenOf({ store }: Pick<Backend, 'store'>, user: User, sourceRefId: string): string {
  return createHmac('sha256', store.secret('captures')).update(`${user.account.id} ${sourceRefId}`).digest('base64url');
}

/** The place that a change names, and its word. */
export function sourceOf(tools: Tools, user: User, ref: SourceRef & { readonly captureToken: string | null }): KeptSource {
  // What was kept from an edition that is gone, or with a token that is lost, can still be removed and restored.
  const known = sourcesOf(user).get(nameOfSource(ref));
  if (known) return known;
  if (ref.sourceType === 'DICTIONARY' || ref.bookKey === null) return entrySource(tools, user, ref);
  const book = tools.library.get(ref.bookKey);
  if (book.revisionId !== ref.revisionId) throw revisionChanged();
  const found = ref.sourceType === 'LEARNING_ITEM' ? learningItem(book, ref) : readerWord(tools.dictionary, book, ref);
  if (!found) throw notFound();
  return found;
}

function entrySource(tools: Tools, user: User, ref: SourceRef & { readonly captureToken: string | null }): KeptSource {
  const wordKey = ref.sourceRefId.slice(entryPrefix.length);
  const expected = Buffer.from(captureTokenOf(tools, user, ref.sourceRefId));
  const given = Buffer.from(ref.captureToken ?? '');
  const isGiven = given.length === expected.length && timingSafeEqual(given, expected);
  if (!isGiven && stateOf(user, wordKey).version === 0) {
    throw new Refusal(403, 'WORDBOOK_CAPTURE_REFUSED', {
      zh: '收藏凭证无效，请重新查词',
      en: 'This word can’t be kept like this. Please look it up again',
    });
  }
  if (!tools.dictionary.get(wordKey) && stateOf(user, wordKey).version === 0) throw notFound();
  return sourceWithoutBook(wordKey, ref.sourceRefId);
}

export const sourceWithoutBook = (wordKey: string, sourceRefId = entryPrefix + wordKey): KeptSource => ({
  sourceType: 'DICTIONARY',
  bookKey: null,
  revisionId: null,
  sourceRefId,
  wordKey,
  title: null,
  contentSha256: null,
  formInStory: null,
  sentence: null,
  example: null,
  item: null,
});

function learningItem(book: Book, { sourceRefId }: SourceRef): KeptSource | undefined {
  const item = book.studyItems.find(({ id }) => id === sourceRefId);
  return item?.section === 'word' ? sourceOfItem(book, item) : undefined;
}

export function sourceOfItem(book: Book, item: StudyItem & { readonly section: 'word' }): KeptSource {
  const { sentence, shown, example } = item;
  const { word, phonetic, partOfSpeech, meaning } = item.source;
  const inSentence = sentence.words.find(({ surfaceWord }) => surfaceWord === shown.inStory);
  return {
    sourceType: 'LEARNING_ITEM',
    bookKey: book.key,
    revisionId: book.revisionId,
    sourceRefId: item.id,
    wordKey: item.wordKey,
    title: book.source.title,
    contentSha256: book.contentSha256,
    formInStory: item.inStory ?? null,
    sentence: inSentence
      ? { place: placeInStory(sentence, inSentence), explained: sentence.explained, shown: shown.inStory }
      : null,
    example: { text: example.text, explained: example.explained, shown: shown.inExample },
    item: { word, phonetic, partOfSpeech, meaning },
  };
}

function readerWord(dictionary: Dictionary, book: Book, { sourceRefId }: SourceRef): KeptSource | undefined {
  const found = readerWordOf(book, sourceRefId);
  if (!found) return undefined;
  const { sentence, word } = found;
  const place = placeInStory(sentence, word);
  const meant = meantHere(dictionary, word.surfaceWord, place);
  return (
    meant && {
      sourceType: 'READER_WORD',
      bookKey: book.key,
      revisionId: book.revisionId,
      sourceRefId,
      wordKey: meant.entry.key,
      title: book.source.title,
      contentSha256: book.contentSha256,
      formInStory: word.surfaceWord,
      sentence: { place, explained: sentence.explained, shown: word.surfaceWord },
      example: null,
      item: null,
    }
  );
}
