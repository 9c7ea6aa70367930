import type { Core } from '../foundation/core';
import { locationOf } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { SignInServices } from './sign-in-services';

const LoginPage = laterPage(async () => (await import('./login-page')).LoginPage, 'auth');
const SmsSignInPage = laterPage(async () => (await import('./sms-sign-in-page')).SmsSignInPage, 'auth');

export function openAuth({ region }: Core, services: SignInServices): Room {
  return {
    pages: {
      login: page(LoginPage, ({ redirect }) => ({ services, redirect }), { for: 'guests' }),
      smsSignIn: page(SmsSignInPage, ({ redirect, opened }) => ({ services, redirect, agreed: opened === 'agreed' }), {
        for: 'guests',
        elsewhere: () => (region === 'CN' ? null : locationOf('login')),
      }),
    },
  };
}
