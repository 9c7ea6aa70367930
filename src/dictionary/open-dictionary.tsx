import type { BooksRoom } from '../books/open-books';
import type { Core } from '../foundation/core';
import type { Room } from '../ui/room';
import type { WordbookStore } from '../words/wordbook-store';
import { DictionaryService } from './dictionary-service';

export interface DictionaryNeeds {
  readonly books: BooksRoom;
  readonly wordbook: WordbookStore;
}

export interface DictionaryRoom extends Room {
  readonly dictionary: DictionaryService;
}

export function openDictionary({ reachable }: Core, { books }: DictionaryNeeds): DictionaryRoom {
  const dictionary = new DictionaryService(books.content, reachable);
  return { dictionary };
}
