import type { AudioRoom } from '../audio/open-audio';
import { flag } from '../base/json';
import type { BooksRoom } from '../books/open-books';
import type { DictionaryService } from '../dictionary/dictionary-service';
import type { Core } from '../foundation/core';
import { Setting } from '../foundation/setting';
import { SubmittedAnswers } from '../practice/submitted-answers';
import { TypingSoundPlayer } from '../practice/typing-sound-player';
import { FollowAlongService } from '../reader/follow-along-service';
import { pageNumberOf, type ReaderDocuments } from '../reader/reader-documents';
import { page, type Room } from '../ui/room';
import type { WordbookStore } from '../words/wordbook-store';
import { BookLearningScreen } from './book-page';

interface LearningNeeds {
  readonly audio: AudioRoom;
  readonly books: BooksRoom;
  readonly documents: ReaderDocuments;
  readonly wordbook: WordbookStore;
  readonly dictionary: DictionaryService;
}

export interface LearningRoom extends Room {
  /** Sends what was answered and read aloud and the service doesn't have yet. Never fails. */
  readonly flush: () => Promise<unknown>;
}

export function openLearning(core: Core, { audio, books, documents, wordbook, dictionary }: LearningNeeds): LearningRoom {
  const { content, media, recentBooks, bookshelf, fetchPicture } = books;
  const { platform, flags, report } = core;
  const followAlong = new FollowAlongService(core);
  const onShelf = (bookKey: string) => bookshelf.books.state.get().content?.find((book) => book.bookKey === bookKey);
  // A child may be back at the shelf before the service has judged the last answer, or counted the round.
  const badgeEarned = () => void bookshelf.learning.reload();
  const submitted = new SubmittedAnswers(core, badgeEarned);
  followAlong.counted.subscribe(() => {
    if (followAlong.counted.get()?.newlyAwardedBadge) badgeEarned();
  });
  const services = {
    platform,
    audioDevice: platform.audio,
    speech: platform.speech,
    keySounds: new TypingSoundPlayer(core),
    dictionary,
    wordbook,
    recentBooks,
    flags,
    titleOf: (bookKey: string) => onShelf(bookKey)?.title ?? null,
    reader: {
      documents,
      coverOf: (bookKey: string) => onShelf(bookKey)?.coverUrl ?? null,
      contentLocale: content.preference,
      signer: media,
      fetchPicture,
      followAlong,
      audioActivity: audio.activity,
      lifecycle: platform.lifecycle,
      coachmarkSeen: new Setting(core.preferences, 'fennostrada.dictionary.coachmark.seen.v1', flag, false),
      report,
    },
    study: { content, signer: media, wordbook, report },
    exercises: { ...core, content, submitted },
  };
  return {
    flush: () => Promise.all([followAlong.flush(), submitted.flush()]),
    sayGoodbye: () => Promise.all([followAlong.sendAll(), submitted.sendAll()]),
    pages: {
      book: page(
        BookLearningScreen,
        ({ bookKey, section, page: number }) => ({ services, bookKey, section, page: pageNumberOf(number) }),
        {
          prepare({ bookKey, page: number }) {
            document.fonts.load('1em FennostradaStory').catch(() => undefined);
            return Promise.all([BookLearningScreen.load(), documents.fetchAhead(bookKey, number)]);
          },
        },
      ),
    },
  };
}
