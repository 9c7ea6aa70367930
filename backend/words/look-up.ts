import { randomUUID } from 'node:crypto';
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { displayText } from '../library/book-documents';
import { contentLocaleOf } from '../library/books';
import { sendSigned } from '../library/media-signer';
import { answer, notFound, Refusal, revisionChanged } from '../server/answers';
import { bodyOf, type Check, id, object, orNull, text, textLike } from '../server/checks';
import { wordLookUpsOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { plainly } from './dictionary';
import { entryDocument, keepingOf } from './dictionary-answers';
import type { Entry } from './entry';
import { type Meant, meantHere } from './meant-here';
import { isMixed, search, suggest } from './search';
import { placeInStory, placeInText, readerWordOf } from './word-places';

const longestQuery = 100;

const invalidQuery = () => new Refusal(400, 'DICTIONARY_QUERY_INVALID', { zh: '请输入单词或中文词语', en: 'Please type a word' });

const query: Check<string> = (value) => {
  if (typeof value === 'string' && /\p{Letter}/u.test(value) && value.trim().length <= longestQuery) return value.trim();
  throw invalidQuery();
};

const eventId = textLike(/^[0-9a-f]{32}$/);
const sourceId = textLike(/^(sentence:.+|sha256:[0-9a-f]{64})$/);
const tapped = object({ query, bookKey: text, revisionId: id, readerWordId: text, eventId });
const typed = object({ query, learningClick: orNull(object({ eventId, bookKey: text, revisionId: id, sourceId })) });

/** What words mean: searched in the dictionary, or tapped in a text. */
export function dictionary(backend: Backend): Hono {
  const { dictionary: words, library, mediaSigner, sessions } = backend;

  const itemOf = (c: Context, user: User, { entry, senses }: Meant): object => ({
    entry: entryDocument(backend, c, contentLocaleOf(c), entry, senses),
    wordbook: keepingOf(backend, user, entry),
    unlocalizedSections: [],
  });

  const answerOf = (
    c: Context,
    user: User,
    asked: string,
    direction: string,
    found: readonly Meant[],
    inParts = false,
  ): Record<string, unknown> => {
    const locale = contentLocaleOf(c);
    const normalizedQuery = plainly(asked);
    const first = inParts ? undefined : found[0]?.entry;
    const isForm = direction === 'en' && first !== undefined && plainly(first.word) !== normalizedQuery;
    return {
      projectionVersion: 2,
      requestedContentLocale: locale,
      query: asked,
      normalizedQuery,
      direction: direction === 'en' ? { 'zh-Hans': 'en-zh', en: 'en-en', ja: 'en-ja' }[locale] : direction,
      resolvedHeadword: first?.word ?? null,
      resolutionReason: isForm ? 'INFLECTION' : null,
      items: found.map((meant) => itemOf(c, user, meant)),
    };
  };

  /** Looking the same word up again, in another language or after a lost answer, counts once. */
  const count = (user: User, entry: Entry | undefined, bookKey: string | null, lookUpId: string): void => {
    const lookUps = wordLookUpsOf(user);
    if (!entry || lookUps.has(lookUpId)) return;
    lookUps.set(lookUpId, { wordKey: entry.key, bookKey, occurredAt: new Date().toISOString() });
  };

  const bookOf = (bookKey: string, revisionId: number): ReturnType<typeof library.get> => {
    const book = library.get(bookKey);
    if (book.revisionId !== revisionId) throw revisionChanged();
    return book;
  };

  return new Hono()
    .post('/api/v2/dictionary/lookup', sessions.signedIn, async (c) => {
      const { user } = c.var;
      const { bookKey, revisionId, readerWordId, eventId: lookUpId, query: asked } = await bodyOf(c, tapped);
      const found = readerWordOf(bookOf(bookKey, revisionId), readerWordId);
      if (!found || plainly(found.word.surfaceWord) !== plainly(asked)) throw notFound();
      const meant = meantHere(words, asked, placeInStory(found.sentence, found.word));
      count(user, meant?.entry, bookKey, lookUpId);
      const ref = { sourceType: 'READER_WORD', bookKey, revisionId, sourceRefId: readerWordId } as const;
      return answer(c, {
        ...answerOf(c, user, asked, 'en', meant ? [meant] : []),
        wordbook: meant ? keepingOf(backend, user, meant.entry, ref) : null,
      });
    })
    .post('/api/v2/dictionary/search', sessions.signedIn, async (c) => {
      const { user } = c.var;
      const { query: asked, learningClick } = await bodyOf(c, typed);
      if (learningClick) {
        // Only the meaning that the word has there: of several, the app would let the child choose.
        const book = bookOf(learningClick.bookKey, learningClick.revisionId);
        const place = placeInText(book, backend.exercises, learningClick.sourceId, asked);
        if (!place) throw notFound();
        const meant = meantHere(words, asked, place);
        count(user, meant?.entry, book.key, learningClick.eventId);
        return answer(c, answerOf(c, user, asked, 'en', meant ? [meant] : []));
      }
      const { entries, direction, inParts } = search(words, asked, contentLocaleOf(c));
      if (entries.length === 0 && isMixed(asked)) throw invalidQuery();
      const found = entries.map((entry) => ({ entry, senses: entry.senses }));
      count(user, entries[0], null, randomUUID());
      return answer(c, answerOf(c, user, asked, direction, found, inParts));
    })
    .post('/api/v2/dictionary/suggestions', sessions.signedIn, async (c) => {
      const { query: asked } = await bodyOf(c, object({ query }));
      const locale = contentLocaleOf(c);
      return answer(c, {
        projectionVersion: 2,
        requestedContentLocale: locale,
        query: asked,
        normalizedQuery: plainly(asked),
        direction: null,
        suggestions: suggest(words, asked, locale).map(({ word, senses }) => ({
          headword: word,
          displayText: word,
          hint: displayText(senses[0]?.meaning ?? {}, locale),
        })),
      });
    })
    .get('/media/words/:file', (c) => sendSigned(c, mediaSigner, () => words.pathOf(c.req.param('file'))));
}
