import type { AudioRoom } from '../audio/open-audio';
import type { BooksRoom } from '../books/open-books';
import type { Core } from '../foundation/core';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { WordbookStore } from '../words/wordbook-store';
import { DictionaryService } from './dictionary-service';
import { DictionarySearchHistoryStore } from './search-history';

const DictionaryPage = laterPage(
  async () => (await import('./dictionary-page')).DictionaryPage,
  'dictionary',
  'wordbook',
  'learning',
  'reader',
);

interface DictionaryNeeds {
  readonly audio: AudioRoom;
  readonly books: BooksRoom;
  readonly wordbook: WordbookStore;
}

interface DictionaryRoom extends Room {
  readonly dictionary: DictionaryService;
}

export function openDictionary(core: Core, { audio, books, wordbook }: DictionaryNeeds): DictionaryRoom {
  const dictionary = new DictionaryService(books.content, core.reachable);
  const history = new DictionarySearchHistoryStore(core);
  const services = { dictionary, wordbook, history, audioDevice: core.platform.audio, audioActivity: audio.activity };
  return {
    dictionary,
    pages: { dictionary: page(DictionaryPage, () => services) },
  };
}
