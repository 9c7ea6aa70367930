import { openAudio } from '../audio/open-audio';
import type { BooksRoom } from '../books/open-books';
import { openDictionary } from '../dictionary/open-dictionary';
import type { Core } from '../foundation/core';
import { openLearning } from '../learning/open-learning';
import type { ReaderDocuments } from '../reader/reader-documents';
import { openStatistics } from '../statistics/open-statistics';
import type { Room } from '../ui/room';
import { openWordbook } from '../wordbook/open-wordbook';
import { WordbookStore } from '../words/wordbook-store';

/** Everything that a child comes to from the shelf. */
export function openStudyRooms(core: Core, books: BooksRoom, documents: ReaderDocuments): readonly Room[] {
  const audio = openAudio(core);
  const wordbook = new WordbookStore(core);
  const dictionary = openDictionary(core, { audio, books, wordbook });
  const learning = openLearning(core, { audio, books, documents, wordbook, dictionary: dictionary.dictionary });
  return [
    audio,
    dictionary,
    openWordbook(core, { audio, books, wordbook, dictionary: dictionary.dictionary }),
    learning,
    openStatistics(core, { audio, learning, wordbook }),
  ];
}
