import { expect, test } from 'vitest';
import { locationOf } from '../ui/addresses';
import type { RoomPages } from '../ui/room';
import { destinationOf } from './routes';

const page = { draw: () => null, load: async () => undefined };
const pages: RoomPages = {
  bookshelf: page,
  book: page,
  me: page,
  wordbook: page,
  word: page,
  language: page,
  legal: page,
  learningWidgets: page,
  statistics: { ...page, elsewhere: () => locationOf('wordbook') },
  terms: { ...page, for: 'everybody' },
  login: { ...page, for: 'guests' },
  smsSignIn: { ...page, for: 'guests' },
  webSignInCallback: { ...page, for: 'everybody' },
};
const member = { signedIn: true, pages };
const guest = { signedIn: false, pages };
const elsewhere = {
  signedIn: false,
  pages: { ...pages, smsSignIn: { ...page, for: 'guests', elsewhere: () => locationOf('login') } },
} as const;

test.each([
  // A guest reads the public pages and otherwise signs in first, with the way back remembered.
  ['a guest', guest, '/terms', '/terms'],
  ['a guest', guest, '/legal', '/login?redirect=%2Flegal'],
  ['a guest', guest, '/learn/abc?page=3', '/login?redirect=%2Flearn%2Fabc%3Fpage%3D3'],
  ['a guest of another region', elsewhere, '/login/sms?redirect=%2Fme', '/login'],
  // A user who has signed in leaves the sign-in pages for the remembered place.
  ['a member', member, '/login?redirect=%20%2Fme%20', '/me'],
  ['a member', member, '/login/sms?redirect=%2Flearn%2Fabc%3Fsection%3Dgrammar', '/learn/abc?section=grammar'],
  ['a member', member, '/login?redirect=https%3A%2F%2Felsewhere.example%2F', '/'],
  ['a member', member, '/loginx', '/loginx'],
  // A user who proves their identity on a provider's page comes back signed in.
  ['a member', member, '/login/wechat/callback?redirect=%2Fme', '/login/wechat/callback?redirect=%2Fme'],
  // Closed doors, and the address under which books are shared.
  ['a member', member, '/statistics', '/wordbook'],
  ['a member', member, '/app/learn/panda?page=2', '/learn/panda?page=2'],
])('%s is sent to the page that they may see', (_who, visitor, asked, given) => {
  expect(destinationOf(asked, undefined, visitor).location).toBe(given);
});

test('the way back from a page that was opened from outside leads to the page above it in the app', () => {
  const before = (location: string) => destinationOf(location, undefined, member).before?.location;
  expect(['/', '/terms', '/learn/panda', '/wordbook'].map(before)).toEqual([undefined, undefined, '/', '/']);
  expect(['/wordbook/words/fly', '/language', '/me/learning-widgets'].map(before)).toEqual(['/wordbook', '/me', '/me']);
});
