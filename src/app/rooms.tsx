import { openAccount } from '../account/open-account';
import type { AuthState } from '../auth/auth-state';
import { openAuth } from '../auth/open-auth';
import type { SignInServices } from '../auth/sign-in-services';
import type { Observable } from '../base/store';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { openBooks } from '../books/open-books';
import { openDocuments } from '../documents/open-documents';
import { openEngagement } from '../engagement/open-engagement';
import type { ApiRequest } from '../foundation/api-client';
import type { Core } from '../foundation/core';
import type { AppLanguageController } from '../l10n/app-language';
import { BookLearningScreen } from '../learning/book-page';
import { ReaderDocuments } from '../reader/reader-documents';
import { openSupportChat } from '../support-chat/open-support-chat';
import { locationOf } from '../ui/addresses';
import { laterRooms } from '../ui/later-rooms';
import { isPictureComing } from '../ui/pictures-on-screen';
import { reload } from '../ui/reload';
import type { Room } from '../ui/room';
import { resolveDeepLink } from './deep-links';

/** What stays when users come and go. */
interface Household {
  readonly auth: AuthState;
  readonly signIn: Omit<SignInServices, 'api'>;
  readonly appLanguage: AppLanguageController;
  readonly contentLocale: ContentLocalePreference;
  /** The last request that the service has taken. */
  readonly answered: Observable<ApiRequest | null>;
  /** What describes this device to the service. */
  readonly clientHeaders: () => Promise<Readonly<Record<string, string>>>;
}

/** All rooms of the app, for one user. A new one is a line here. */
export function openRooms(core: Core, household: Household): readonly Room[] {
  const { auth, appLanguage, contentLocale, answered, clientHeaders } = household;
  // What one user has begun in another company's app may be answered when the next one is here. It must not reach their account.
  const signIn = { ...household.signIn, api: core.api };
  const books = openBooks(core, contentLocale);
  // Created here, so that a book and its first picture load at the same time as the scripts that show them.
  const documents = new ReaderDocuments(books.content, books.media, (address) => {
    // The finger that touches a book may only scroll, and the covers in view come first.
    if (!isPictureComing()) void books.fetchPicture(address);
  });
  const study = laterRooms(
    async () => {
      // Most children open a book first. So its page is loaded beside its room, not after it.
      BookLearningScreen.load().catch(() => undefined);
      const { openStudyRooms } = await import('./study-rooms');
      core.session.throwIfAborted();
      return openStudyRooms(core, books, documents);
    },
    {
      book: { prepare: ({ bookKey, page }) => documents.fetchAhead(bookKey, page) },
      dictionary: {},
      wordbook: {},
      word: {},
      statistics: { elsewhere: () => (core.flags().statistics ? null : locationOf('wordbook')) },
    },
  );
  const supportChat = openSupportChat(core);
  const engagement = openEngagement(core, {
    placeOfLink: resolveDeepLink,
    reload,
    support: supportChat,
    widgets: {
      answered,
      clientHeaders,
      language: () => appLanguage.resolveIn(core.region),
      languageChanges: appLanguage.preference,
    },
  });
  return [
    books,
    study,
    openDocuments(core),
    openAuth(core, signIn),
    supportChat,
    engagement,
    openAccount(core, { auth, books, appLanguage, signIn, supportChat, engagement }),
  ];
}
