import { FormatError } from '../base/errors';
import {
  anything,
  faultAt,
  ifReadable,
  isJsonObject,
  looseInteger,
  looseText,
  object,
  objectsIn,
  optional,
  textIfAny,
  under,
  type JsonObject,
  type Reader,
} from '../base/json';
import { parseContentIdentityFor } from '../books/content-identity';
import { normalizeContentLocale } from '../books/content-locale';
import { isAssetRef, resolveMediaUrl } from '../books/media-reference';
import { parseReaderAnnotations, ReaderAnnotationFormatException, type ReaderAnnotation } from './reader-annotations';
import { agrees, tokenizeReaderWords, type ReaderWord } from './reader-words';

/** The pages of one edition of a book. */
export interface ReaderModel {
  readonly revisionId: number;
  /** Set when pictures and recordings must be signed before they can be fetched. */
  readonly mediaSignPath: string | null;
  readonly pages: readonly ReaderPage[];
  /** Why the book is shown without its hints, if it is. */
  readonly annotationFallbackError: ReaderAnnotationFormatException | null;
}

export interface ReaderPage {
  readonly pageNumber: number;
  /** With media to sign: their names. Otherwise the addresses below are set. */
  readonly imageAssetRef: string | null;
  readonly audioAssetRef: string | null;
  readonly imageUrl: string;
  readonly audioUrl: string | null;
  readonly imageSize: { readonly width: number; readonly height: number } | null;
  readonly sentences: readonly ReaderSentence[];
}

export interface ReaderSentence {
  readonly sentenceId: string;
  readonly displayText: string;
  readonly translation: string;
  readonly readerWords: readonly ReaderWord[];
  readonly annotations: readonly ReaderAnnotation[];
  /** Milliseconds in the page's recording. */
  readonly start: number | null;
  readonly end: number | null;
}

export function parseReaderModel(document: JsonObject, reachable = (address: string): string => address): ReaderModel {
  const { assetBaseUrl, mediaSignPath, revisionId } = documentFields(document);
  if (mediaSignPath && assetBaseUrl.trim()) throw new FormatError('reader 响应不能同时包含永久资源基址和媒体签发路径');
  if (mediaSignPath && revisionId <= 0) throw new FormatError('受控媒体 reader 响应缺少有效 revisionId');
  const glossLocale = glossLocaleOf(document.contentIdentity, revisionId);
  const { pages } = document;
  if (!Array.isArray(pages)) throw new FormatError('reader.json 缺少 pages 数组');
  const readMedia = mediaSignPath === null ? openMedia(assetBaseUrl, reachable) : signedMedia;
  const readPages = (hints: ReadHints) => objectsIn(parseReaderPage(readMedia, sentence(hints)))(pages, 'pages');
  let parsed: readonly ReaderPage[];
  let annotationFallbackError: ReaderAnnotationFormatException | null = null;
  try {
    parsed = readPages((hints, text, words) => parseReaderAnnotations(hints, text, words, glossLocale));
  } catch (error) {
    if (!(error instanceof ReaderAnnotationFormatException)) throw error;
    annotationFallbackError = error;
    parsed = readPages(() => []);
  }
  if (parsed.length !== pages.length || new Set(parsed.map(({ pageNumber }) => pageNumber)).size !== parsed.length) {
    throw new FormatError('reader.json 包含无效或重复页面');
  }
  return {
    revisionId,
    mediaSignPath,
    pages: parsed.toSorted((one, other) => one.pageNumber - other.pageNumber),
    annotationFallbackError,
  };
}

const documentFields = object({ assetBaseUrl: looseText, mediaSignPath: textIfAny, revisionId: looseInteger });

/** The language of the hints; null for documents that carry no identity. */
function glossLocaleOf(identity: unknown, revisionId: number): string | null {
  if (!isJsonObject(identity)) return null;
  const { revisionId: own, resolvedContentLocale } = parseContentIdentityFor(
    identity,
    normalizeContentLocale(looseText(identity.requestedContentLocale)),
  );
  if (own !== revisionId) throw new FormatError('Reader model revision mismatch');
  return resolvedContentLocale;
}

type PageMedia = Pick<ReaderPage, 'imageAssetRef' | 'audioAssetRef' | 'imageUrl' | 'audioUrl'>;

const imageKeys = ['imageUrl', 'image_url', 'imagePath', 'image_path'];
const audioKeys = ['audioUrl', 'audio_url', 'audioPath', 'audio_path'];

const openMedia = (base: string, reachable: (address: string) => string): Reader<PageMedia> => {
  const address: Reader<string | null> = (value) => resolveMediaUrl(base, looseText(value), reachable);
  const addresses = object({ imageUrl: under(imageKeys, address), audioUrl: under(audioKeys, address) });
  return (value, path) => {
    const { imageUrl, audioUrl } = addresses(value, path);
    return { imageUrl: imageUrl ?? '', audioUrl, imageAssetRef: null, audioAssetRef: null };
  };
};

const readReaderAssetRef =
  (name: string): Reader<string | null> =>
  (value, path) => {
    const reference = textIfAny(value);
    if (reference !== null && !isAssetRef(reference)) throw faultAt(path, `reader.json ${name} assetRef 格式无效`);
    return reference;
  };

const assetRefs = object({
  imageAssetRef: under(imageKeys, readReaderAssetRef('image')),
  audioAssetRef: under(audioKeys, readReaderAssetRef('audio')),
});

const signedMedia: Reader<PageMedia> = (value, path) => {
  const refs = assetRefs(value, path);
  if (refs.imageAssetRef === null) throw faultAt(path, '受控媒体 reader 页面缺少 image assetRef');
  return { ...refs, imageUrl: '', audioUrl: null };
};

const readPositiveDimension =
  (name: string): Reader<number> =>
  (value, path) => {
    const written = looseText(value).trim();
    if (!/^\d+$/.test(written) || Number(written) === 0) throw faultAt(path, `reader.json ${name} 必须是正整数`);
    return Number(written);
  };

const readTimelineSeconds: Reader<number | null> = (value) => {
  const seconds = Number(looseText(value).trim() || Number.NaN);
  return Number.isFinite(seconds) && seconds >= 0 ? Math.round(seconds * 1000) : null;
};

const sentenceTime = object({
  sentenceId: under(['sentence_id', 'sentenceId'], looseText),
  start: under(['start_seconds'], readTimelineSeconds),
  end: under(['end_seconds'], readTimelineSeconds),
});

const timeline = object({ sentences: objectsIn(sentenceTime) });

type SentenceText = Omit<ReaderSentence, 'start' | 'end'>;

function parseReaderPage(readMedia: Reader<PageMedia>, readSentence: Reader<SentenceText>): Reader<ReaderPage> {
  const fields = object({
    pageNumber: under(['pageNumber', 'page_number'], looseInteger),
    timeline: ifReadable(timeline),
    sentences: objectsIn(readSentence),
    width: under(['imageWidth', 'image_width'], optional(readPositiveDimension('imageWidth'))),
    height: under(['imageHeight', 'image_height'], optional(readPositiveDimension('imageHeight'))),
  });
  return (value, path) => {
    const { pageNumber, timeline: read, sentences, width, height } = fields(value, path);
    if (pageNumber < 1) throw faultAt(path, 'reader.json pageNumber 必须大于 0');
    if ((width === null) !== (height === null)) throw faultAt(path, 'reader.json imageWidth 和 imageHeight 必须同时存在');
    const times = new Map(read?.sentences.map((time) => [time.sentenceId, time]));
    return {
      pageNumber,
      ...readMedia(value, path),
      imageSize: width !== null && height !== null ? { width, height } : null,
      sentences: sentences.map((text) => {
        const { start = null, end = null } = times.get(text.sentenceId) ?? {};
        return { ...text, start, end };
      }),
    };
  };
}

type ReadHints = (hints: unknown, displayText: string, words: readonly ReaderWord[]) => readonly ReaderAnnotation[];

const sentenceFields = object({
  sentenceId: under(['sentenceId', 'sentence_id'], looseText),
  displayText: under(['displayTextEn', 'display_text_en'], looseText),
  translation: under(['translation', 'translationZh', 'translation_zh'], looseText),
  listedWords: under(['readerWords', 'reader_words'], anything),
  annotations: anything,
});

const sentence =
  (readHints: ReadHints): Reader<SentenceText> =>
  (value, path) => {
    const { sentenceId, displayText, translation, listedWords, annotations } = sentenceFields(value, path);
    if (!sentenceId) throw faultAt(path, 'reader.json 句子缺少 sentenceId');
    const readerWords = tokenizeReaderWords(sentenceId, displayText);
    if (listedWords !== undefined && listedWords !== null && !agrees(listedWords, readerWords, path)) {
      throw faultAt(path, 'reader.json readerWords 与正文不一致');
    }
    try {
      return { sentenceId, displayText, translation, readerWords, annotations: readHints(annotations, displayText, readerWords) };
    } catch (error) {
      if (error instanceof ReaderAnnotationFormatException) error.cause = faultAt(path, 'annotations');
      throw error;
    }
  };

/** The place of a page in the book; the first page for a number that the book doesn't have. */
export function indexOfPageNumber({ pages }: ReaderModel, pageNumber: number): number {
  return Math.max(
    0,
    pages.findIndex((page) => page.pageNumber === pageNumber),
  );
}
