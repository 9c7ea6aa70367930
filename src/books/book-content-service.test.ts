/*
 * Follows book content and the catalogue from a chosen language of explanations to an accepted or
 * refused answer, with a scripted service and a device in memory. `setUp` joins the two: it loads
 * the stored language first and then hands the same preference to the content service, so that a
 * test can change the language while a request runs. Tests that need several starts pass one
 * device to several calls of `setUp`. What counts is which requests go out, which answers are
 * dropped, and which failure a screen gets to see.
 */
import { expect, test, vi } from 'vitest';
import { scriptedApi, type ScriptedAnswer } from '../foundation/scripted-service';
import { memoryPlatform } from '../platform/memory-platform';
import { BookContentService } from './book-content-service';
import { fetchCatalog } from './catalog';
import { ContentLoader } from './content-loader';
import { ContentLocalePreference } from './content-locale-preference';
import { capabilities } from './test-capabilities';

/**
 * Spread into contents, refusals and catalogue entries, so that they agree on book and revision
 * unless a test changes a field on purpose.
 */
const edition = { bookKey: 'panda', revisionId: 1, contentSha256: 'a'.repeat(64), availableContentLocales: ['zh-Hans', 'en'] };

/**
 * A valid answer in the language that was asked for. `changes` comes last and can therefore
 * replace any field, also the whole `content`.
 */
function reader(locale: unknown, changes: object = {}) {
  return {
    ...edition,
    revisionNumber: 1,
    projectionVersion: 2,
    requestedContentLocale: locale,
    resolvedContentLocale: locale,
    content: { pages: [] },
    ...changes,
  };
}

/**
 * A script that is left out, or gives null or undefined itself, falls back to the standard answer.
 * Each call has a fresh device unless one is passed in.
 */
async function setUp(interfaceLocale = 'zh', answers: Record<string, ScriptedAnswer> = {}, platform = memoryPlatform()) {
  const { api, requests } = scriptedApi({
    'GET /api/v2/fennostradas/capabilities': (request) => answers.capabilities?.(request) ?? capabilities,
    '*': (request) => answers.content?.(request) ?? reader(request.query.get('contentLocale')),
  });
  const preference = new ContentLocalePreference(platform.loadPreferences, () => interfaceLocale);
  await preference.loadTeachingLanguage();
  const core = { api, records: platform.preferences, reachable: (address: string) => address };
  return { requests, preference, content: new BookContentService(core, preference) };
}

const unavailable = (data: object) =>
  Response.json({ errorCode: 'FENNOSTRADA_CONTENT_LOCALE_UNAVAILABLE', data }, { status: 409 });

test('two screens that open at once ask only once what the service can explain', async () => {
  const { requests, content } = await setUp();
  await Promise.all([content.fetchBookContentPath('panda', 'reader'), content.fetchBookContentPath('panda', 'learning')]);
  expect(requests.filter(({ path }) => path.endsWith('/capabilities'))).toHaveLength(1);
});

test('a language chosen while a slow service says what it can explain is the one in which a book comes', async () => {
  // Does nothing until the request for capabilities arrives and puts its own `resolve` here; the
  // service stays silent until the test calls it.
  let answer = (_: unknown) => {};
  const { content, preference } = await setUp('zh', { capabilities: () => new Promise((resolve) => (answer = resolve)) });
  const early = content.fetchBookContentPath('panda', 'reader');
  await preference.selectTeachingLanguage('en');
  const wanted = content.fetchBookContentPath('panda', 'reader');
  answer(capabilities);
  // The early call was made under 'zh' and must not come back in either language; the later one,
  // made after the choice, gets 'en'.
  await expect(early).rejects.toThrow('no longer wanted');
  expect(await wanted).toMatchObject({ contentIdentity: { resolvedContentLocale: 'en' } });
});

test('the next start asks for a book at once, unless the service could not explain everything', async () => {
  // Shared by the three starts below, so that what one start keeps on the device is there for the
  // next. The list of requests is new for each start.
  const device = memoryPlatform();
  const firstAsked = async (resources: readonly string[]) => {
    const { requests, content } = await setUp('zh', { capabilities: () => ({ ...capabilities, resources }) }, device);
    // What is asked beside it may never be answered.
    await Promise.all([content.fetchBookContentPath('panda', 'reader'), content.loadContentCapabilities()]);
    await vi.waitFor(() => expect(requests).toHaveLength(2));
    // Gives a surplus third request the time to show up before the list is compared.
    await new Promise((done) => setTimeout(done));
    return requests.map(({ path }) => path.split('/').at(-1));
  };
  const { resources } = capabilities;
  expect(await firstAsked(resources)).toEqual(['capabilities', 'reader']);
  // This start names 'reader' as the one resource, which is enough for the book that is asked for
  // here. The start after it finds whatever this one left on the device.
  expect(await firstAsked(['reader'])).toEqual(['capabilities', 'reader']);
  expect(await firstAsked(resources)).toEqual(['capabilities', 'reader']);
});

test('a family whose language the service explains no more reads so at the next start, whichever answer comes first', async () => {
  for (const first of ['capabilities', 'content']) {
    const device = memoryPlatform();
    // The first start meets a service that still explains in 'ja', so the device remembers an
    // answer that the second start will contradict.
    await (await setUp('ja', {}, device)).content.loadContentCapabilities();
    // The answer named by `first` comes after 0 ms and the other after 10 ms, so both orders are
    // played.
    const after = (name: string) => new Promise((resolve) => setTimeout(resolve, name === first ? 0 : 10));
    const { content, preference } = await setUp(
      'ja',
      {
        capabilities: () => after('capabilities').then(() => ({ ...capabilities, supportsIndependentLearningLanguage: false })),
        content: () => after('content').then(() => Response.json({}, { status: 400 })),
      },
      device,
    );
    const shelf = new ContentLoader({ preference, ask: () => fetchCatalog(content) });
    shelf.follow();
    await shelf.load();
    // Either order must end in this same failure, not in a bare one for status 400, because the
    // screen has to tell the family about the language.
    await vi.waitFor(() => expect(shelf.state.get().failure).toMatchObject({ name: 'ContentLocaleUnsupportedError' }));
  }
});

// An interface in 'it' gives 'en' merely as a fallback, not as a choice, hence the demand to
// choose. The third case lists 'catalog' alone, while the test asks for 'reader'.
test.each([
  ['the language of explanations must be chosen first', 'it', {}, 'must be chosen'],
  ['the service has only one language', 'en', { supportsIndependentLearningLanguage: false }, 'not available in this language'],
  ['the service does not explain this resource', 'zh', { resources: ['catalog'] }, 'not available in this language'],
])('nothing is sent when %s', async (_, locale, changes, message) => {
  const { requests, content } = await setUp(locale, { capabilities: () => ({ ...capabilities, ...changes }) });
  await expect(content.fetchBookContentPath('panda', 'reader')).rejects.toThrow(message);
  // The capabilities are the sole request: the refusal comes before any content is asked for.
  expect(requests.map(({ path }) => path)).toEqual(['/api/v2/fennostradas/capabilities']);
});

test('an answer in a language that was changed meanwhile is dropped, and screens hear of it in time', async () => {
  const { content, preference } = await setUp('zh', {
    content: async ({ query }) => {
      const answer = reader(query.get('contentLocale'));
      // Changes the language while the request for 'zh-Hans' is being answered. The answer fits
      // its request but comes too late. The condition keeps the second request, for 'en', from
      // changing it again.
      if (query.get('contentLocale') === 'zh-Hans') await preference.selectTeachingLanguage('en-US');
      return answer;
    },
  });
  const reload = vi.fn<() => void>();
  preference.state.subscribe(reload);
  await expect(content.fetchBookContentPath('panda', 'reader')).rejects.toThrow('no longer wanted');
  expect(reload).toHaveBeenCalled();
  expect(await content.fetchBookContentPath('panda', 'reader')).toMatchObject({
    contentIdentity: { resolvedContentLocale: 'en' },
  });
});

test('a book that lacks the language says which it has; a choice for it holds until the book changes', async () => {
  // Read anew at each request, so that raising it further down publishes a new revision in the
  // middle of the test.
  let revisionId = 1;
  const { content, preference } = await setUp('ja', {
    content: ({ query }) => {
      const locale = query.get('contentLocale');
      if (locale === 'ja') return unavailable({ ...edition, revisionId, requestedContentLocale: 'ja' });
      return reader(locale, { revisionId });
    },
  });
  const refusal = await content.fetchBookContentPath('panda', 'reader').catch((error: unknown) => error);
  // `availability` carries the revision along with the languages, and `chooseBookContentLocale` is
  // then given that same edition.
  expect(refusal).toMatchObject({ name: 'ContentLocaleUnavailableError', availability: edition });
  preference.chooseBookContentLocale(edition, 'en');
  expect(await content.fetchBookContentPath('panda', 'reader')).toMatchObject({ revisionId: 1 });
  expect(preference.contentLocaleForScope('another')).toBe('ja');
  revisionId = 2;
  // The choice was made for revision 1 and the answer is of revision 2, so the call is refused and
  // the choice lapses. The book is back at 'ja', the family's own language.
  await expect(content.fetchBookContentPath('panda', 'reader')).rejects.toThrow('no longer wanted');
  expect(preference.contentLocaleForScope('panda')).toBe('ja');
});

test('a book follows to a new edition once, also when the service gives the old one and the new one in turns', async () => {
  let answered = 0;
  // The reader always answers with revision 2. With `other` the learning document stays at 1, so
  // the two never agree. With `turns` it depends on the running count: the second answer gives 1,
  // the third gives 2.
  const editions = { other: () => 1, turns: () => (answered % 2) + 1 };
  for (const learning of [editions.other, editions.turns]) {
    answered = 0;
    const { content, preference } = await setUp('zh', {
      content({ path }) {
        // Turns an endless round of reloads into a failure instead of a test that hangs.
        if (++answered > 20) throw new Error('This never ends');
        return reader('zh-Hans', { revisionId: path.endsWith('learning') ? learning() : 2 });
      },
    });
    const documents = (['reader', 'learning'] as const).map((scope) => {
      const ask = () => content.fetchBookContentPath('panda', scope);
      return new ContentLoader({ preference, bookKey: 'panda', ask });
    });
    for (const document of documents) {
      document.follow();
      await document.load();
    }
    await vi.waitFor(() => expect(documents.every(({ state }) => state.get().content !== null)).toBe(true));
    // At most five requests for two documents: each may follow to another edition, but not back
    // and forth.
    expect(answered).toBeLessThan(6);
  }
});

// Each case spoils one thing in an answer that is otherwise valid. `titleZh` and `answer` sit
// inside lists, so a check of the top level alone would miss them.
test.each([
  ['another book', { bookKey: 'fox' }, 'Content revision changed'],
  ['another language', { resolvedContentLocale: 'ja' }, 'does not match the request'],
  ['an older shape', { projectionVersion: 1 }, 'did not preserve'],
  ['fields of one language', { content: { pages: [{ titleZh: '熊' }] } }, 'Invalid v2 content projection'],
  ['the answers to its exercises', { content: { exercises: [{ answer: 'a' }] } }, 'Invalid v2 content projection'],
])('content with %s is refused', async (_, changes, message) => {
  const { content } = await setUp('zh', { content: () => reader('zh-Hans', changes) });
  await expect(content.fetchBookContentPath('panda', 'learning')).rejects.toThrow(message);
});

test('the catalogue lists books that lack the language, and one bad entry fails the whole', async () => {
  // How a text looks that the book lacks in this language: the entry stays valid, and the
  // catalogue gives null for it.
  const none = { status: 'UNAVAILABLE', text: null, resolvedContentLocale: null, availableContentLocales: ['zh-Hans', 'en'] };
  const entry = {
    ...edition,
    projectionVersion: 2,
    requestedContentLocale: 'ja',
    resolvedContentLocale: null,
    contentAvailable: false,
    title: 'Panda',
    level: 'BEGINNER',
    pageCount: 8,
    estimatedDurationSeconds: 60,
    coverUrl: 'http://localhost/cover.webp',
    accessReason: 'FREE',
    cefrLevel: null,
    subtitle: none,
    description: none,
  };
  let entries: readonly object[] = [entry];
  const { content } = await setUp('ja', { content: () => entries });
  const [book] = await fetchCatalog(content);
  expect(book).toMatchObject({ level: 'beginner', contentAvailable: false, description: null });
  // The first entry is still valid, but the whole catalogue is refused and no shortened list comes
  // back.
  entries = [entry, { ...entry, level: 'PRE_A1' }];
  await expect(fetchCatalog(content)).rejects.toThrow('未知绘本等级：PRE_A1');
  // Contradicts itself: a language was found, yet `contentAvailable` is still false.
  entries = [{ ...entry, resolvedContentLocale: 'en' }];
  await expect(fetchCatalog(content)).rejects.toThrow('Catalog language availability');
});

// A known stored language wins over the interface and counts as explicit. An unknown one is passed
// over: an interface in 'zh' then gives 'zh-Hans', one in 'it' gives 'en', and neither counts as
// chosen.
test.each([
  ['ja', 'zh', 'ja', true],
  ['klingon', 'zh', 'zh-Hans', false],
  ['klingon', 'it', 'en', false],
])(
  'a stored language of explanations %j under an interface in %s gives %s',
  async (stored, interfaceLocale, locale, explicit) => {
    const { loadPreferences } = memoryPlatform({ preferences: { fennostrada_teaching_language_v1: stored } });
    const preference = new ContentLocalePreference(loadPreferences, () => interfaceLocale);
    await preference.loadTeachingLanguage();
    expect(preference.state.get()).toMatchObject({ locale, explicit });
  },
);
