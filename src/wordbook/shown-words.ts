import { searchTextOf } from '../words/search-text';
import { isKept, stateOf, type Wordbook } from '../words/wordbook';
import type { WordbookWord, WordPlace } from '../words/wordbook-word';
import type { WordbookPage, WordbookSort, WordQuestion } from './wordbook-service';

/** What the service has sent so far of the words that were asked for. */
export interface WordListPage extends WordbookPage {
  readonly question: WordQuestion;
  /** Its first page may lack what was changed after this. */
  readonly since: Date;
  /** Its counts may lack what was changed after this. */
  readonly countedAt: Date;
}

export interface ShownWords {
  readonly words: readonly WordbookWord[];
  readonly totalCount: number;
  readonly sourceBookCount: number;
}

/** The words of the service, without those that were removed since, and with those that were added. */
export function mergeWordListPage(page: WordListPage, question: WordQuestion, wordbook: Wordbook, locale: string): ShownWords {
  const { items, totalCount, since, countedAt, next } = page;
  const changedAfter = (time: Date) => (word: WordbookWord) => (stateOf(wordbook, word.wordKey)?.clientUpdatedAt ?? 0) >= time;
  const isRemoved = ({ wordKey }: WordbookWord) => stateOf(wordbook, wordKey)?.inWordbook === false;
  const left = items.filter((word) => !isRemoved(word));
  const listed = new Set(items.map(({ wordKey }) => wordKey));
  const added = [...wordbook.cards.values()]
    .filter(changedAfter(since))
    .filter((word) => !listed.has(word.wordKey) && isShown(word, wordbook, question, locale));
  const uncounted = (words: readonly WordbookWord[]) => words.filter(changedAfter(countedAt)).length;
  const words = insert(left, added, compareWordsForSort(page.question.sort), next === null);
  return {
    // Until a new search is answered, the words of the last answer that match it are shown.
    words: question.search === page.question.search ? words : words.filter((word) => matchesWordSearch(word, question.search)),
    totalCount: Math.max(0, totalCount + uncounted(added) - uncounted(items.filter(isRemoved))),
    sourceBookCount: Math.max(page.sourceBookCount, countSourceBooks(words)),
  };
}

/** Words that this device still shows, though the service no longer lists them: another one has removed them. */
export function wordsRemovedElsewhere({ items, question, since, next }: WordListPage, wordbook: Wordbook): readonly string[] {
  const last = items.at(-1);
  if (searchTextOf(question.search)) return [];
  const listed = new Set(items.map(({ wordKey }) => wordKey));
  const compare = compareWordsForSort(question.sort);
  return [...wordbook.cards.values()].flatMap((card) => {
    const isNew = (stateOf(wordbook, card.wordKey)?.clientUpdatedAt ?? 0) >= since;
    const isDue = next === null || (last !== undefined && compare(card, last) < 0);
    return isDue && !isNew && !listed.has(card.wordKey) ? card.wordKey : [];
  });
}

/** What the device itself knows, when the service is out of reach. */
export function savedWords(wordbook: Wordbook, question: WordQuestion, locale: string): ShownWords {
  const kept = [...wordbook.cards.values()].filter((word) => isShown(word, wordbook, question, locale));
  const words = kept.toSorted(compareWordsForSort(question.sort));
  return { words, totalCount: words.length, sourceBookCount: countSourceBooks(words) };
}

const isShown = (word: WordbookWord, wordbook: Wordbook, { search }: WordQuestion, locale: string) =>
  word.displayLocale === locale && isKept(wordbook, word.wordKey) && matchesWordSearch(word, search);

/** Puts each word at its place in the order. What comes after the last word is left to the next page. */
function insert(
  words: readonly WordbookWord[],
  added: readonly WordbookWord[],
  compare: (one: WordbookWord, other: WordbookWord) => number,
  complete: boolean,
): readonly WordbookWord[] {
  if (added.length === 0) return words;
  const merged = [...words];
  for (const word of added) {
    const place = merged.findIndex((other) => compare(word, other) < 0);
    if (place >= 0) merged.splice(place, 0, word);
    else if (complete) merged.push(word);
  }
  return merged;
}

/** Like the search of the service, for words that it doesn't know yet. */
function matchesWordSearch({ word, meaning, foundBy, definitions }: WordbookWord, search: string): boolean {
  const wanted = searchTextOf(search).toLowerCase();
  return [word, meaning ?? '', foundBy ?? '', ...definitions.map((sense) => sense.meaning)].some((text) =>
    text.toLowerCase().includes(wanted),
  );
}

function compareWordsForSort(sort: WordbookSort): (one: WordbookWord, other: WordbookWord) => number {
  if (sort === 'RECENT') return (one, other) => (other.addedAt?.getTime() ?? 0) - (one.addedAt?.getTime() ?? 0);
  return (one, other) => {
    const [first, second] = [one.word.toLowerCase(), other.word.toLowerCase()];
    return first < second ? -1 : first > second ? 1 : 0;
  };
}

const countSourceBooks = (words: readonly WordbookWord[]) =>
  new Set(words.flatMap(({ sources }) => sources.flatMap(({ bookKey }) => bookKey || []))).size;

/** The place by which a word is removed and restored. */
export function findRemovableSource({ sources }: WordbookWord): WordPlace | null {
  return (
    sources.find(({ sourceType, sourceRefId, revisionId }) => sourceRefId && (sourceType === 'DICTIONARY' || revisionId > 0)) ??
    null
  );
}
