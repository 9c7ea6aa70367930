import { FormatError } from '../base/errors';
import { filledText, matching, object, oneOf, orElse, orFail, record, text, type Reader } from '../base/json';
import type { ApiRequests } from '../foundation/api';
import { payloadOf } from '../foundation/api-errors';
import type { MarkdownDocument } from './document-view';

const guidePath = '/api/v1/product-guide';
const assetFolder = `${guidePath}/assets/`;
const longestBody = 524_288;
const mostAssets = 16;

/** The guide exists, but not in the language that was asked for. */
export class GuideLanguageError extends Error {
  override readonly name = 'GuideLanguageError';
}

const body: Reader<string> = (value, path) => {
  const markdown = filledText(value, path);
  if (markdown.length > longestBody) throw new FormatError(`${path}: too long`);
  return markdown;
};

const assets: Reader<Readonly<Record<string, string>>> = (value, path) => {
  const paths = record(text)(value, path);
  if (Object.keys(paths).length > mostAssets) throw new FormatError(`${path}: too many`);
  return paths;
};

const guide = orFail(
  object({
    title: filledText,
    format: oneOf('markdown'),
    revision: matching(/^[0-9a-f]{64}$/, 'a revision'),
    body,
    assets,
    language: orElse(text, 'zh'),
  }),
  '家长指南响应格式异常',
);

/** The guide for parents in a language, with the addresses of its pictures in place. */
export async function fetchGuideDocument(api: ApiRequests, language: string): Promise<MarkdownDocument> {
  // Chinese is the default. Older services don't know the parameter.
  const answer = await api.request('GET', guidePath, language === 'zh' ? {} : { query: { language } });
  const document = guide(payloadOf(answer.data));
  if (document.language !== language) throw new GuideLanguageError(`Asked for ${language}, got ${document.language}`);
  const addresses = new Map(
    Object.entries(document.assets).map(([reference, path]) => [reference, assetAddress(reference, path, answer.url)]),
  );
  const markdown = document.body.replace(
    /(!\[[^\]]*\]\()([^\s)]+)((?:\s+[^)]*)?\))/g,
    (_image, before: string, reference: string, after: string) => {
      const address = addresses.get(reference);
      if (!address) throw new FormatError(`家长指南图片资源未声明: ${reference}`);
      return `${before}${address}${after}`;
    },
  );
  return { text: markdown, images: new Set(addresses.values()) };
}

function assetAddress(reference: string, path: string, base: string): string {
  const relative = !/^(?:[a-z][a-z0-9+.-]*:|\/)/i.test(reference);
  if (relative && path.startsWith(assetFolder) && isPlain(reference) && isPlain(path)) {
    const address = new URL(path, base);
    // Checked after the browser has parsed it, because it also reads "%2e%2e" as "..".
    if (address.pathname.startsWith(assetFolder)) return address.href;
  }
  throw new FormatError('家长指南图片资源格式异常');
}

function isPlain(path: string): boolean {
  return !/[?#\\]/.test(path) && !path.split('/').includes('..');
}
