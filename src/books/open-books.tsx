import type { Core } from '../foundation/core';
import { serviceEndpointsFor } from '../foundation/region';
import { fetchPicture, forgetPictures } from '../ui/picture';
import { page, type Room } from '../ui/room';
import { BookContentService } from './book-content-service';
import { BookshelfPage } from './bookshelf-page';
import { BookshelfService } from './bookshelf-service';
import type { ContentLocalePreference } from './content-locale-preference';
import { MediaSigner } from './media-signer';
import { RecentBooks } from './recent-books';

export interface BooksRoom extends Room {
  readonly content: BookContentService;
  readonly media: MediaSigner;
  readonly recentBooks: RecentBooks;
  readonly bookshelf: BookshelfService;
  readonly fetchPicture: typeof fetchPicture;
}

export function openBooks(core: Core, contentLocale: ContentLocalePreference): BooksRoom {
  const { api, records, region, production, reachable, serviceTime, platform, userId, session } = core;
  session.addEventListener('abort', forgetPictures);
  // The language in which another family read a book says nothing about this one.
  contentLocale.clearBookContentLocales();
  const content = new BookContentService(core, contentLocale);
  const { mediaOrigin } = serviceEndpointsFor(region);
  const media = new MediaSigner({ api, production, mediaOrigin, reachable, now: serviceTime, editions: contentLocale.editions });
  const recentBooks = new RecentBooks(records);
  const bookshelf = new BookshelfService({ api, content, recentBooks, fetchPicture });
  return {
    content,
    media,
    recentBooks,
    bookshelf,
    fetchPicture,
    pages: {
      bookshelf: page(
        BookshelfPage,
        ({ level, opened }) => ({
          bookshelf,
          level,
          reloadToken: opened,
          signedIn: userId !== null,
          lifecycle: platform.lifecycle,
        }),
        { prepare: () => bookshelf.loadBookshelf() },
      ),
    },
  };
}
