import { FormatError } from '../base/errors';
import { isJsonObject, matching, object, orFail, positiveInteger, filledText, type JsonObject, type Reader } from '../base/json';
import { parseContentLocaleList, namesContentLocale } from './content-locale';

const sha256 = matching(/^[a-f0-9]{64}$/, 'a SHA-256 hash');

/** The languages in which one revision of a book explains itself. */
export interface BookLanguageAvailability {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly contentSha256: string;
  readonly availableContentLocales: readonly string[];
}

const revision = orFail(
  object({ bookKey: filledText, revisionId: positiveInteger, contentSha256: sha256 }),
  'Invalid book language availability',
);

export const parseBookLanguageAvailability: Reader<BookLanguageAvailability> = (value) => ({
  ...revision(value),
  availableContentLocales: parseContentLocaleList((value as JsonObject).availableContentLocales),
});

/** To which revision of which book, and to which language, a localized answer belongs. */
export interface ContentIdentity extends BookLanguageAvailability {
  readonly projectionVersion: 2;
  readonly revisionNumber: number;
  readonly requestedContentLocale: string;
  readonly resolvedContentLocale: string;
}

function isSameContentIdentity(one: ContentIdentity, other: ContentIdentity): boolean {
  return isSameRevision(one, other) && one.resolvedContentLocale === other.resolvedContentLocale;
}

export function isSameRevision(one: BookLanguageAvailability, other: BookLanguageAvailability): boolean {
  return one.bookKey === other.bookKey && one.revisionId === other.revisionId && one.contentSha256 === other.contentSha256;
}

const mismatch = 'Content identity or language does not match the request';

/** Reads the identity that an answer carries, which must be in the language that was asked for. */
export function parseContentIdentityFor(answer: JsonObject, locale: string): ContentIdentity {
  const availableContentLocales = parseContentLocaleList(answer.availableContentLocales);
  const { projectionVersion, requestedContentLocale, resolvedContentLocale } = answer;
  const { bookKey, revisionId, contentSha256, revisionNumber } = orFail(
    object({ bookKey: filledText, revisionId: positiveInteger, revisionNumber: positiveInteger, contentSha256: sha256 }),
    mismatch,
  )(answer);
  if (
    projectionVersion !== 2 ||
    !namesContentLocale(requestedContentLocale, locale) ||
    !namesContentLocale(resolvedContentLocale, locale) ||
    !availableContentLocales.includes(resolvedContentLocale)
  ) {
    throw new FormatError(mismatch);
  }
  return {
    projectionVersion,
    bookKey,
    revisionId,
    revisionNumber,
    contentSha256,
    requestedContentLocale,
    resolvedContentLocale,
    availableContentLocales,
  };
}

const answerKeys = new Set(['answer', 'answer_key', 'correct_option_id', 'correctOptionId', 'transcript', 'utterances']);

/** Content in one language holds no fields of another, and no answers unless they are what was asked for. */
function checkContentProjection(value: unknown, allowAnswers: boolean): void {
  if (Array.isArray(value)) {
    for (const element of value) checkContentProjection(element, allowAnswers);
  } else if (isJsonObject(value)) {
    for (const [key, element] of Object.entries(value)) {
      if (/(?:_zh|Zh)$/.test(key) || (!allowAnswers && answerKeys.has(key))) {
        throw new FormatError('Invalid v2 content projection');
      }
      checkContentProjection(element, allowAnswers);
    }
  }
}

interface ExpectedContent {
  readonly bookKey: string;
  readonly locale: string;
  readonly identity?: ContentIdentity | undefined;
  /** For answers that are about answers: feedback, history, transcripts. */
  readonly allowAnswers?: boolean;
}

/** The content of a localized answer, once it has shown that it belongs to what was asked for. */
export function unwrapLocalizedContent(
  answer: unknown,
  { bookKey, locale, identity: expected, allowAnswers = false }: ExpectedContent,
): { readonly content: JsonObject; readonly identity: ContentIdentity } {
  if (!isJsonObject(answer)) throw new FormatError('Content response must be an object');
  const identity = parseContentIdentityFor(answer, locale);
  if (identity.bookKey !== bookKey || (expected && !isSameContentIdentity(identity, expected))) {
    throw new FormatError('Content revision changed within the learning flow');
  }
  if (!isJsonObject(answer.content)) throw new FormatError('Missing localized content');
  checkContentProjection(answer.content, allowAnswers);
  return {
    content: { ...answer.content, bookKey, revisionId: identity.revisionId, contentIdentity: identity },
    identity,
  };
}
