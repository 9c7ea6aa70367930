/**
 * Every address of the app. ":name" is an open part of the path, names behind "?" may stand in the query.
 * A room hangs its page on a name, and `usePages()` moves by it.
 */
const addresses = {
  bookshelf: '/?level',
  book: '/learn/:bookKey?section&page',
  statistics: '/statistics?widgetTarget&widgetViewer&widgetEnvironment',
  dictionary: '/dictionary',
  me: '/me',
  learningWidgets: '/me/learning-widgets',
  language: '/language',
  parentGuide: '/me/parent-guide',
  promotions: '/promotion-center',
  promotion: '/promotion-center/:activityCode',
  accountSecurity: '/me/account-security',
  editProfile: '/me/edit-profile',
  phone: '/me/phone',
  wordbook: '/wordbook',
  word: '/wordbook/words/:wordKey',
  login: '/login?redirect',
  smsSignIn: '/login/sms?redirect',
  webSignInCallback: '/login/wechat/callback?redirect',
  legal: '/legal',
  terms: '/terms',
  privacy: '/privacy',
  notifications: '/me/notifications',
  notification: '/me/notifications/detail?notificationId&entry',
  support: '/support',
  supportChat: '/support/chat',
} as const;

/** What a page can be opened with beside its address. It must be plain data: the browser's history keeps it. */
interface OpenedWith {
  /** Another number on the open shelf loads the books again. */
  readonly bookshelf: number;
  /** The terms were ticked on the page before. */
  readonly smsSignIn: 'agreed';
  /** What the guardian wants to write about. */
  readonly support: string;
  readonly supportChat: string;
}

type Addresses = typeof addresses;
export type AddressName = keyof Addresses;

type PathOf<Address> = Address extends `${infer Path}?${string}` ? Path : Address;
type OpenParts<Path> = Path extends `${string}:${infer Part}/${infer Rest}`
  ? Part | OpenParts<Rest>
  : Path extends `${string}:${infer Part}`
    ? Part
    : never;
type Names<List> = List extends `${infer Name}&${infer Rest}` ? Name | Names<Rest> : List;
type QueryOf<Address> = Address extends `${string}?${infer List}` ? Names<List> : never;

/** The values that an address must have, and those that it may have. */
export type Given<N extends AddressName> = Readonly<Record<OpenParts<PathOf<Addresses[N]>>, string>> &
  Readonly<Partial<Record<QueryOf<Addresses[N]>, string | number | null>>>;

/** The values that a page gets: the parts of its address, and what it was opened with. */
export type Received<N extends AddressName> = Readonly<Record<OpenParts<PathOf<Addresses[N]>>, string>> &
  Readonly<Record<QueryOf<Addresses[N]>, string | null>> & {
    readonly opened: N extends keyof OpenedWith ? OpenedWith[N] | undefined : undefined;
    readonly location: Location;
  };

/** The arguments that lead to a page: what can be left out may be left out. */
export type Way<N extends AddressName> = [OpenParts<PathOf<Addresses[N]>>] extends [never]
  ? [given?: Given<N>, opened?: N extends keyof OpenedWith ? OpenedWith[N] : never]
  : [given: Given<N>, opened?: N extends keyof OpenedWith ? OpenedWith[N] : never];

declare const checked: unique symbol;

/** An address written out, with everything in it: made by `locationOf`, or checked after it came from outside. */
export type Location = string & { readonly [checked]: true };

/** The path of a location without its query and fragment. */
export function pathOf(location: string): string {
  return location.split(/[?#]/, 1)[0] ?? '';
}

export const queryOf = (location: string): URLSearchParams => new URLSearchParams(location.slice(pathOf(location).length));

export function locationOf<N extends AddressName>(name: N, ...[given = {} as Given<N>]: Way<N>): Location {
  const values: Readonly<Record<string, string | number | null | undefined>> = given;
  const [path = '', names = ''] = addresses[name].split('?');
  const filled = path.replace(/:(\w+)/g, (_, part: string) => encodeURIComponent(String(values[part])));
  const query = names
    .split('&')
    .flatMap((key) => (values[key] === undefined || values[key] === null ? [] : [[key, String(values[key])]]));
  return (query.length === 0 ? filled : `${filled}?${new URLSearchParams(query).toString()}`) as Location;
}

/** The page that a location names, and what it says to it; null for an address that leads nowhere. */
export function findAddress(location: string, opened?: unknown): { name: AddressName; received: Received<AddressName> } | null {
  const given = pathOf(location).split('/');
  const query = queryOf(location);
  for (const name of Object.keys(addresses) as AddressName[]) {
    const [path = '', names = ''] = addresses[name].split('?');
    const parts = readParts(path.split('/'), given);
    if (!parts) continue;
    const values = Object.fromEntries(
      names
        .split('&')
        .filter(Boolean)
        .map((key) => [key, query.get(key)]),
    );
    return { name, received: { ...values, ...parts, opened, location } as Received<AddressName> };
  }
  return null;
}

function readParts(wanted: readonly string[], given: readonly string[]): Readonly<Record<string, string>> | null {
  if (wanted.length !== given.length) return null;
  const parts: Record<string, string> = {};
  for (const [index, segment] of wanted.entries()) {
    const value = given[index] ?? '';
    if (segment.startsWith(':') && value !== '') parts[segment.slice(1)] = decodeSegment(value);
    else if (segment !== value) return null;
  }
  return parts;
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
