import { FormatError } from '../base/errors';
import { isJsonObject, looseInteger, looseText, type JsonObject } from '../base/json';
import { parseContentIdentityFor } from '../books/content-identity';
import { normalizeContentLocale } from '../books/content-locale';
import { isAssetRef, resolveMediaUrl } from '../books/media-reference';
import { parseReaderAnnotations, ReaderAnnotationFormatException, type ReaderAnnotation } from './reader-annotations';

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

export interface ReaderWord {
  readonly readerWordId: string;
  readonly surfaceWord: string;
  /** Offsets in the sentence's text, the end excluded. */
  readonly start: number;
  readonly end: number;
}

/** The first of these fields that holds something. */
function firstOf(source: JsonObject, ...keys: readonly string[]): unknown {
  return keys.map((key) => source[key]).find((value) => value !== undefined && value !== null);
}

function objectsOf(value: unknown): readonly JsonObject[] {
  return Array.isArray(value) ? value.filter(isJsonObject) : [];
}

export function parseReaderModel(document: JsonObject): ReaderModel {
  const assetBaseUrl = looseText(document.assetBaseUrl);
  const mediaSignPath = looseText(document.mediaSignPath).trim() || null;
  const revisionId = looseInteger(document.revisionId);
  if (mediaSignPath && assetBaseUrl.trim()) throw new FormatError('reader 响应不能同时包含永久资源基址和媒体签发路径');
  if (mediaSignPath && revisionId <= 0) throw new FormatError('受控媒体 reader 响应缺少有效 revisionId');
  const glossLocale = glossLocaleOf(document.contentIdentity, revisionId);
  const { pages } = document;
  if (!Array.isArray(pages)) throw new FormatError('reader.json 缺少 pages 数组');
  const parsePages = (withAnnotations: boolean) =>
    objectsOf(pages).map((page) =>
      parsePage(page, { assetBaseUrl, controlled: mediaSignPath !== null, glossLocale, withAnnotations }),
    );
  let parsed: readonly ReaderPage[];
  let annotationFallbackError: ReaderAnnotationFormatException | null = null;
  try {
    parsed = parsePages(true);
  } catch (error) {
    if (!(error instanceof ReaderAnnotationFormatException)) throw error;
    annotationFallbackError = error;
    parsed = parsePages(false);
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

interface PageContext {
  readonly assetBaseUrl: string;
  readonly controlled: boolean;
  readonly glossLocale: string | null;
  readonly withAnnotations: boolean;
}

function parsePage(page: JsonObject, context: PageContext): ReaderPage {
  const pageNumber = looseInteger(firstOf(page, 'pageNumber', 'page_number'));
  if (pageNumber < 1) throw new FormatError('reader.json pageNumber 必须大于 0');
  const timeline = isJsonObject(page.timeline) ? objectsOf(page.timeline.sentences) : [];
  const times = new Map(timeline.map((entry) => [looseText(firstOf(entry, 'sentence_id', 'sentenceId')), entry]));
  const sentences = objectsOf(page.sentences).map((sentence) => parseSentence(sentence, times, context));
  const image = looseText(firstOf(page, 'imageUrl', 'image_url', 'imagePath', 'image_path'));
  const audio = looseText(firstOf(page, 'audioUrl', 'audio_url', 'audioPath', 'audio_path'));
  const width = readPositiveDimension(firstOf(page, 'imageWidth', 'image_width'), 'imageWidth');
  const height = readPositiveDimension(firstOf(page, 'imageHeight', 'image_height'), 'imageHeight');
  if ((width === null) !== (height === null)) throw new FormatError('reader.json imageWidth 和 imageHeight 必须同时存在');
  const imageAssetRef = context.controlled ? readReaderAssetRef(image, 'image') : null;
  if (context.controlled && imageAssetRef === null) throw new FormatError('受控媒体 reader 页面缺少 image assetRef');
  return {
    pageNumber,
    imageAssetRef,
    audioAssetRef: context.controlled ? readReaderAssetRef(audio, 'audio') : null,
    imageUrl: context.controlled ? '' : (resolveMediaUrl(context.assetBaseUrl, image) ?? ''),
    audioUrl: context.controlled ? null : resolveMediaUrl(context.assetBaseUrl, audio),
    imageSize: width !== null && height !== null ? { width, height } : null,
    sentences,
  };
}

function parseSentence(sentence: JsonObject, times: ReadonlyMap<string, JsonObject>, context: PageContext): ReaderSentence {
  const sentenceId = looseText(firstOf(sentence, 'sentenceId', 'sentence_id'));
  if (!sentenceId) throw new FormatError('reader.json 句子缺少 sentenceId');
  const displayText = looseText(firstOf(sentence, 'displayTextEn', 'display_text_en'));
  const readerWords = tokenizeReaderWords(sentence, displayText, sentenceId);
  const time = times.get(sentenceId);
  return {
    sentenceId,
    displayText,
    translation: looseText(firstOf(sentence, 'translation', 'translationZh', 'translation_zh')),
    readerWords,
    annotations: context.withAnnotations
      ? parseReaderAnnotations(sentence.annotations, displayText, readerWords, context.glossLocale)
      : [],
    start: readTimelineSeconds(time?.start_seconds),
    end: readTimelineSeconds(time?.end_seconds),
  };
}

const englishWord = /[A-Za-z]+(?:(?:['’]|-)[A-Za-z]+)*/g;

/** The words of a sentence. A document that lists them itself must agree, or its word ids would name others. */
function tokenizeReaderWords(sentence: JsonObject, displayText: string, sentenceId: string): readonly ReaderWord[] {
  const words = [...displayText.matchAll(englishWord)].map(({ 0: surfaceWord, index }, position) => ({
    readerWordId: `${sentenceId}_word_${String(position + 1).padStart(3, '0')}`,
    surfaceWord,
    start: index,
    end: index + surfaceWord.length,
  }));
  const listed = firstOf(sentence, 'readerWords', 'reader_words');
  if (listed === undefined) return words;
  const agrees =
    Array.isArray(listed) &&
    listed.length === words.length &&
    words.every((word, index) => {
      const entry: unknown = listed[index];
      if (!isJsonObject(entry)) throw new FormatError('reader.json readerWords 格式无效');
      return (
        looseText(entry.readerWordId) === word.readerWordId &&
        looseText(entry.surfaceWord) === word.surfaceWord &&
        looseInteger(entry.start) === word.start &&
        looseInteger(entry.end) === word.end
      );
    });
  if (!agrees) throw new FormatError('reader.json readerWords 与正文不一致');
  return words;
}

function readPositiveDimension(value: unknown, name: string): number | null {
  if (value === undefined) return null;
  const dimension = Number(looseText(value).trim() || Number.NaN);
  if (!Number.isSafeInteger(dimension) || dimension <= 0 || !/^\d+$/.test(looseText(value).trim())) {
    throw new FormatError(`reader.json ${name} 必须是正整数`);
  }
  return dimension;
}

function readTimelineSeconds(value: unknown): number | null {
  const seconds = typeof value === 'string' && value.trim() === '' ? Number.NaN : Number(value ?? Number.NaN);
  return Number.isFinite(seconds) && seconds >= 0 ? Math.round(seconds * 1000) : null;
}

function readReaderAssetRef(value: string, name: string): string | null {
  const reference = value.trim();
  if (!reference) return null;
  if (!isAssetRef(reference)) throw new FormatError(`reader.json ${name} assetRef 格式无效`);
  return reference;
}

/** The place of a page in the book; the first page for a number that the book doesn't have. */
export function indexOfPageNumber({ pages }: ReaderModel, pageNumber: number): number {
  return Math.max(
    0,
    pages.findIndex((page) => page.pageNumber === pageNumber),
  );
}
