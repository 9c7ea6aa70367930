import type { AuthState } from '../auth/auth-state';
import type { SignInServices } from '../auth/sign-in-services';
import type { BooksRoom } from '../books/open-books';
import type { EngagementRoom } from '../engagement/open-engagement';
import { forgetSubject } from '../engagement/subject-key';
import type { Core } from '../foundation/core';
import type { AppLanguageController } from '../l10n/app-language';
import type { SupportChatRoom } from '../support-chat/open-support-chat';
import { locationOf, queryOf } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import { UserProfileApi } from './user-profile';

const ProfilePage = laterPage(async () => (await import('./profile-page')).ProfilePage, 'account', 'documents', 'engagement');
const LanguageSettingsPage = laterPage(async () => (await import('./language-settings-page')).LanguageSettingsPage, 'account');
const EditProfilePage = laterPage(async () => (await import('./edit-profile-page')).EditProfilePage, 'account');
const AccountSecurityPage = laterPage(
  async () => (await import('./account-security-page')).AccountSecurityPage,
  'account',
  'auth',
);
const WebSignInCallbackPage = laterPage(
  async () => (await import('./web-sign-in-callback-page')).WebSignInCallbackPage,
  'account',
  'auth',
);
const PhonePage = laterPage(async () => (await import('./phone-page')).PhonePage, 'account', 'auth');
const LegalPage = laterPage(async () => (await import('./legal-page')).LegalPage, 'account', 'documents');

interface AccountNeeds {
  readonly auth: AuthState;
  readonly books: BooksRoom;
  readonly appLanguage: AppLanguageController;
  readonly signIn: SignInServices;
  readonly supportChat: SupportChatRoom;
  readonly engagement: EngagementRoom;
}

export function openAccount(core: Core, { auth, books, appLanguage, signIn, supportChat, engagement }: AccountNeeds): Room {
  const { userId, api, region, production, platform, session, serviceTime } = core;
  const { openExternally } = platform.links;
  const { app, operatingSystem } = platform.device;
  const userProfile = new UserProfileApi(api);
  const review = { config: core.config, platform, store: signIn.distribution.store };
  const { news } = engagement;
  const forgetAccount = async () => {
    if (userId !== null) await auth.endSessionForAccountDeletion(userId);
    await forgetSubject(core);
  };
  const security = { signIn, session, forgetAccount };
  return {
    pages: {
      me: page(ProfilePage, () => ({ userProfile, auth, app, region, support: supportChat, news, review })),
      editProfile: page(EditProfilePage, () => ({ userProfile, region, operatingSystem, serviceTime })),
      accountSecurity: page(AccountSecurityPage, () => ({ ...security, serviceTime, userProfile })),
      webSignInCallback: page(
        WebSignInCallbackPage,
        ({ location }) => ({ ...security, secureStore: platform.secureStore, callback: queryOf(location) }),
        { for: 'everybody' },
      ),
      phone: page(PhonePage, () => ({ api, userProfile, auth, session, serviceTime }), {
        elsewhere: () => (region === 'CN' ? null : locationOf('accountSecurity')),
      }),
      language: page(LanguageSettingsPage, () => ({ appLanguage, content: books.content, region })),
      legal: page(LegalPage, () => ({ region, openExternally, app, store: signIn.distribution.store, production })),
    },
  };
}
