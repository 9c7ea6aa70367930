import { expect, test } from 'vitest';
import type { ApiRequests } from '../foundation/api';
import { fetchGuideDocument, GuideLanguageError } from './guide-document';
import { legalTexts } from './legal-texts';
import { parseMarkdown } from './markdown';
import { buildDocumentOutline } from './markdown-document-outline';

test('a text falls into sections at its second-level headings, as a reader sees them', () => {
  const markdown = [
    '# Guide',
    'Hello',
    '## [Start](https://x.test) **here** ##',
    '### Not a section',
    '````',
    '## Code',
    '```',
    '## Still code',
    '````',
    '## ***',
    '##No blank',
    '## `Practice`',
    'Bye',
  ].join('\n');
  const whole = parseMarkdown(markdown);
  const { introduction, sections } = buildDocumentOutline(whole);
  expect(introduction.blocks).toEqual(whole.blocks.slice(0, 2));
  expect(sections.map(({ title }) => title)).toEqual(['Start here', 'Practice']);
  expect([introduction, ...sections.map(({ content }) => content)].flatMap(({ blocks }) => blocks)).toEqual(whole.blocks);
  expect(buildDocumentOutline(parseMarkdown('No sections')).sections).toEqual([]);
});

const guide = {
  title: 'Guide',
  format: 'markdown',
  revision: 'a'.repeat(64),
  body: '![cover.png](cover.png "Cover")',
  assets: { 'cover.png': '/api/v1/product-guide/assets/1.png' },
};

/** Also tells what the service was asked for. */
function fetchGuide(changes: object, language = 'zh') {
  const queries: unknown[] = [];
  const api: ApiRequests = {
    request: async (_method, path, options) => {
      queries.push(options?.query);
      return { status: 200, headers: new Headers(), url: `https://service.test${path}`, data: { ...guide, ...changes } };
    },
  };
  return { document: fetchGuideDocument(api, language), queries };
}

test('the guide comes with the addresses of its pictures, and in the language that was asked for', async () => {
  const address = 'https://service.test/api/v1/product-guide/assets/1.png';
  const chinese = fetchGuide({});
  expect(await chinese.document).toEqual({ text: `![cover.png](${address} "Cover")`, images: new Set([address]) });
  expect(chinese.queries).toEqual([undefined]);
  const japanese = fetchGuide({ language: 'en' }, 'ja');
  await expect(japanese.document).rejects.toThrow(GuideLanguageError);
  expect(japanese.queries).toEqual([{ language: 'ja' }]);
});

test.each([
  ['longer than agreed', { body: 'x'.repeat(524_289) }, '家长指南响应格式异常'],
  ['with another format', { format: 'html' }, '家长指南响应格式异常'],
  [
    'with too many pictures',
    { assets: Object.fromEntries(Array.from({ length: 17 }, (_, n) => [`${n}`, 'x'])) },
    '家长指南响应格式异常',
  ],
  ['with a picture it does not name', { body: '![](other.png)' }, '家长指南图片资源未声明: other.png'],
  [
    'with a picture of another host',
    { assets: { a: '//evil.test/api/v1/product-guide/assets/1.png' } },
    '家长指南图片资源格式异常',
  ],
  [
    'with a picture from elsewhere in the service',
    { assets: { a: '/api/v1/product-guide/assets/%2e%2e/secret' } },
    '家长指南图片资源格式异常',
  ],
  [
    'with a reference that leads up',
    { assets: { '../a.png': '/api/v1/product-guide/assets/1.png' } },
    '家长指南图片资源格式异常',
  ],
])('a guide %s is refused', async (_, changes, message) => {
  await expect(fetchGuide(changes).document).rejects.toThrow(message);
});

test.each([
  [legalTexts.CN.terms, '芬诺绘本用户协议'],
  [legalTexts.CN.privacy, '芬诺绘本隐私政策'],
  [legalTexts.GLOBAL.terms, 'Fennostrada Terms of Use'],
  [legalTexts.GLOBAL.privacy, 'Fennostrada Privacy Policy'],
])('each region has its two documents, with their dates and numbered sections', (text, title) => {
  const [first, dates] = text.split('\n\n');
  expect(first).toBe(`# ${title}`);
  expect(dates).toMatch(/202\d.*\n.*202\d/);
  const numbers = buildDocumentOutline(parseMarkdown(text)).sections.map((section) => Number.parseInt(section.title, 10));
  expect(numbers).toEqual(numbers.map((_, index) => index + 1));
});
