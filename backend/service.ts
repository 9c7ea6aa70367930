import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { Accounts } from './account/accounts';
import { deletion } from './account/deletion';
import { identities } from './account/identities';
import { phone } from './account/phone';
import { pictures } from './account/pictures';
import { PlayedProviders } from './account/played-providers';
import { profile } from './account/profile';
import { providerVisits } from './account/provider-visits';
import { signIn } from './account/sign-in';
import { SmsCodes } from './account/sms-codes';
import { audioActivity } from './activity/audio-activity';
import { followAlong } from './activity/follow-along';
import { learnedBooks } from './activity/learned-books';
import type { Backend } from './backend';
import { clientConfig } from './client/client-config';
import { clientEvents } from './client/client-events';
import { faults } from './faults';
import { productGuide } from './guide/product-guide';
import { books } from './library/books';
import { Editions } from './library/editions';
import { Library } from './library/library';
import { media } from './library/media';
import { MediaSigner } from './library/media-signer';
import { notifications } from './news/notifications';
import { promotions } from './news/promotions';
import { widgets } from './news/widgets';
import { afterAnswers } from './practice/after-answers';
import { attempts } from './practice/attempts';
import { Exercises } from './practice/exercises';
import { notFound, refuse, Refusal, type RequestOrigin, tooLarge } from './server/answers';
import { Sessions } from './server/sessions';
import { Store } from './server/store';
import { statisticsSharing } from './statistics/sharing';
import { statistics } from './statistics/statistics';
import { largestUpload } from './support/attachments';
import { support } from './support/support';
import { Dictionary } from './words/dictionary';
import { dictionary } from './words/look-up';
import { wordbookSync } from './words/sync';
import { wordList } from './words/word-list';

export interface ServiceOptions {
  /** Where the accounts and all that they do are kept. */
  readonly dataFolder?: string;
  readonly booksFolder?: string;
  /** A message with a code has nothing else in it, so that a caller can tell it from notices. */
  readonly deliverSms?: (phone: string, message: string) => void;
  /** Adds the routes by which tests make answers slow, wrong or absent. */
  readonly faultsAllowed?: boolean;
}

export interface Service {
  fetch(request: Request, origin?: RequestOrigin): Promise<Response> | Response;
  close(): void;
}

/** A new area is a file with its routes and one line here. */
const areas = [
  signIn,
  providerVisits,
  profile,
  pictures,
  phone,
  identities,
  deletion,
  clientConfig,
  clientEvents,
  books,
  media,
  learnedBooks,
  audioActivity,
  followAlong,
  wordbookSync,
  wordList,
  dictionary,
  attempts,
  afterAnswers,
  statistics,
  statisticsSharing,
  productGuide,
  support,
  notifications,
  promotions,
  widgets,
];

const fromThisMachine = /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/** The service that the app talks to, with its media. It doesn't listen on a port: the caller hands it the requests. */
export function createService({
  dataFolder = process.env.DATA ?? '.data',
  booksFolder = process.env.BOOKS ?? 'backend/books',
  deliverSms = (phone, message) => console.log(`SMS to ${phone}: ${message}`),
  faultsAllowed = process.env.FAULTS === 'on',
}: ServiceOptions = {}): Service {
  const store = new Store(dataFolder);
  const library = new Library(booksFolder);
  const editions = new Editions(library, store);
  const backend: Backend = {
    dataFolder,
    store,
    sessions: new Sessions(store),
    accounts: new Accounts(store),
    smsCodes: new SmsCodes(deliverSms),
    sendSms: deliverSms,
    providers: new PlayedProviders(),
    library,
    editions,
    exercises: new Exercises(editions),
    mediaSigner: new MediaSigner(store),
    dictionary: new Dictionary('backend/words'),
  };

  const tests = faultsAllowed ? faults(backend) : null;
  const app = new Hono();
  app.use(compress());
  // `cors` answers preflight requests by itself, so tests must be able to disturb them before that.
  if (tests) app.options('*', tests.apply);
  app.use(
    cors({
      origin: (origin) => (fromThisMachine.test(origin) ? origin : null),
      allowHeaders: [
        'Accept-Language',
        'Authorization',
        'Cache-Control',
        'Content-Type',
        'If-Match',
        'If-None-Match',
        'X-Client-Info',
        'X-Device-Id',
        'X-Statistics-Time-Zone',
      ],
      exposeHeaders: ['ETag'],
      maxAge: 600,
    }),
  );
  app.use(async (c, next) => {
    await next();
    c.header('X-Content-Type-Options', 'nosniff');
  });
  const limit = (maxSize: number) => bodyLimit({ maxSize, onError: (c) => refuse(c, tooLarge()) });
  const [usual, files] = [limit(1024 * 1024), limit(largestUpload)];
  // Only requests to support carry files.
  app.use((c, next) => (/^\/api\/support\/.*\/attachments$/.test(c.req.path) ? files : usual)(c, next));
  if (tests) app.route('/', tests.routes).use(tests.apply);
  app.use(async (c, next) => {
    // The user may sign out while a request arrives. So the service decides nothing before it has the whole body.
    if (c.req.method !== 'GET') await c.req.arrayBuffer();
    await next();
    store.save();
  });
  for (const area of areas) app.route('/', area(backend));
  app.notFound((c) => refuse(c, notFound()));
  app.onError((error, c) => {
    // An answer that was ready, but couldn't be saved, leaves its headers behind.
    c.res.headers.delete('Content-Length');
    if (error instanceof Refusal) return refuse(c, error);
    console.error(error);
    return refuse(
      c,
      new Refusal(500, 'INTERNAL_ERROR', {
        zh: '服务器开小差了，请稍后再试',
        en: 'Something went wrong here. Please try again later',
      }),
    );
  });

  return {
    fetch: (request, origin = {}) => app.fetch(request, origin),
    close: () => store.close(),
  };
}
