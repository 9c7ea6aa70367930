/*
 * Wires the word list and the detail page of a word to the services they share and returns them as
 * one room. The list state is made once, outside the page callbacks, so each of them hands over
 * the same search, sort and loaded words. The detail page gets the service and the key of its word
 * instead, and asks for the details itself.
 */
import type { AudioRoom } from '../audio/open-audio';
import type { BooksRoom } from '../books/open-books';
import type { DictionaryService } from '../dictionary/dictionary-service';
import type { Core } from '../foundation/core';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { WordbookStore } from '../words/wordbook-store';
import { WordListPageState } from './word-list-page-state';
import { WordbookService } from './wordbook-service';

const areas = ['wordbook', 'learning', 'dictionary', 'reader'] as const;

/**
 * The import sits inside the callback, so the code of the page isn't loaded until laterPage calls
 * it.
 */
const WordListPage = laterPage(async () => (await import('./word-list-page')).WordListPage, ...areas);

const WordDetailPage = laterPage(async () => (await import('./word-detail-page')).WordDetailPage, ...areas);

interface WordbookNeeds {
  readonly audio: AudioRoom;
  readonly books: BooksRoom;
  readonly wordbook: WordbookStore;
  readonly dictionary: DictionaryService;
}

export function openWordbook(core: Core, { audio, books, wordbook, dictionary }: WordbookNeeds): Room {
  const service = new WordbookService(books.content, core.reachable);
  const list = new WordListPageState(service, wordbook, core.serviceTime);
  const shared = { wordbook, audioDevice: core.platform.audio, audioActivity: audio.activity };
  return {
    sayGoodbye: () => wordbook.sendAll(),
    pages: {
      wordbook: page(WordListPage, () => ({ ...shared, list })),
      word: page(WordDetailPage, ({ wordKey }) => ({ ...shared, service, dictionary, wordKey }), {
        prepare: WordDetailPage.load,
      }),
    },
  };
}
