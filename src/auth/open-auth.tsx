import type { Core } from '../foundation/core';
import { locationOf } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { SignInServices } from './sign-in-services';

const LoginPage = laterPage(async () => (await import('./login-page')).LoginPage, 'auth', 'documents');
const SmsSignInPage = laterPage(async () => (await import('./sms-sign-in-page')).SmsSignInPage, 'auth');
const LegalDocumentPage = laterPage(async () => (await import('./legal-document-page')).LegalDocumentPage, 'documents');

export function openAuth({ region, platform }: Core, services: SignInServices): Room {
  const { openExternally } = platform.links;
  return {
    pages: {
      login: page(LoginPage, ({ redirect }) => ({ services, redirect }), { for: 'guests' }),
      smsSignIn: page(SmsSignInPage, ({ redirect, opened }) => ({ services, redirect, agreed: opened === 'agreed' }), {
        for: 'guests',
        elsewhere: () => (region === 'CN' ? null : locationOf('login')),
      }),
      terms: page(LegalDocumentPage, () => ({ region, document: 'terms' as const, openExternally }), { for: 'everybody' }),
      privacy: page(LegalDocumentPage, () => ({ region, document: 'privacy' as const, openExternally }), { for: 'everybody' }),
    },
  };
}
