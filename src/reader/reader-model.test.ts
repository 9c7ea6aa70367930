import { expect, test } from 'vitest';
import { indexOfPageNumber, parseReaderModel } from './reader-model';

const identity = (locale: string) => ({
  projectionVersion: 2,
  bookKey: 'panda',
  revisionId: 3,
  revisionNumber: 1,
  contentSha256: 'a'.repeat(64),
  requestedContentLocale: locale,
  resolvedContentLocale: locale,
  availableContentLocales: [locale],
});

function book({
  locale = 'zh-Hans',
  sentence = {},
  page = {},
  document = {},
}: { locale?: string; sentence?: object; page?: object; document?: object } = {}) {
  const first = { sentenceId: 's1', displayTextEn: "Well, it's a mother-in-law.", translation: '…', ...sentence };
  return {
    revisionId: 3,
    mediaSignPath: '/sign',
    contentIdentity: identity(locale),
    pages: [
      { pageNumber: '02', imagePath: 'assets/2.webp', sentences: [] },
      {
        pageNumber: 1,
        imagePath: 'assets/1.webp',
        audioPath: 'assets/1.mp3',
        timeline: { sentences: [{ sentence_id: 's1', start_seconds: 0.0015, end_seconds: '1.2345' }] },
        sentences: [first],
        ...page,
      },
    ],
    ...document,
  };
}

const hint = (type: string, start: string, end: string, gloss: string) => ({
  type,
  startReaderWordId: `s1_word_${start}`,
  endReaderWordId: `s1_word_${end}`,
  gloss,
});

test('a document becomes pages in order, sentences with their times, and words that can be tapped', () => {
  const model = parseReaderModel(book());
  expect(model.pages.map(({ pageNumber }) => pageNumber)).toEqual([1, 2]);
  const [sentence] = model.pages[0]?.sentences ?? [];
  expect(sentence).toMatchObject({ start: 2, end: 1235 });
  expect(sentence?.readerWords.map(({ surfaceWord }) => surfaceWord)).toEqual(['Well', "it's", 'a', 'mother-in-law']);
  expect(sentence?.readerWords[3]).toEqual({ readerWordId: 's1_word_004', surfaceWord: 'mother-in-law', start: 13, end: 26 });
  expect([indexOfPageNumber(model, 2), indexOfPageNumber(model, 9)]).toEqual([1, 0]);
});

test.each([
  ['more hints than a sentence holds', Array.from({ length: 4 }, () => hint('WORD', '001', '001', '好')), 'zh-Hans'],
  ['a phrase across a comma', [hint('PHRASE', '001', '002', '好')], 'zh-Hans'],
  ['hints out of order', [hint('WORD', '003', '003', '一'), hint('WORD', '001', '001', '好')], 'zh-Hans'],
  ['a long Chinese gloss', [hint('WORD', '001', '001', '一二三四五六七八九十一二三')], 'zh-Hans'],
  ['Chinese in an English gloss', [hint('WORD', '001', '001', '好')], 'en'],
  ['markup in a gloss', [hint('WORD', '001', '001', '<b>好</b>')], 'zh-Hans'],
])('%s costs the book its hints, never its text', (_, annotations, locale) => {
  const model = parseReaderModel(book({ locale, sentence: { annotations } }));
  expect(model.annotationFallbackError?.name).toBe('ReaderAnnotationFormatException');
  expect(model.pages[0]?.sentences[0]).toMatchObject({ displayText: "Well, it's a mother-in-law.", annotations: [] });
});

test('open media of a development service are looked for where a device can reach it', () => {
  const document = { mediaSignPath: null, assetBaseUrl: 'http://localhost:8080/panda' };
  const reachable = (address: string) => address.replace('localhost', '10.0.2.2');
  const [first, second] = parseReaderModel(book({ document, page: { audioPath: 'http://localhost/1.mp3' } }), reachable).pages;
  expect(first?.audioUrl).toBe('http://10.0.2.2/1.mp3');
  expect(second?.imageUrl).toBe('http://10.0.2.2:8080/panda/assets/2.webp');
});

test('hints without a fault are kept', () => {
  const annotations = [hint('WORD', '001', '001', '好吧'), hint('PHRASE', '003', '004', '一位婆婆')];
  expect(parseReaderModel(book({ sentence: { annotations } })).pages[0]?.sentences[0]?.annotations).toEqual([
    { type: 'word', startWordIndex: 0, endWordIndex: 0, gloss: '好吧' },
    { type: 'phrase', startWordIndex: 2, endWordIndex: 3, gloss: '一位婆婆' },
  ]);
});

test.each([
  ['media both signed and open', { document: { assetBaseUrl: 'https://media' } }, '不能同时包含'],
  ['two pages of one number', { page: { pageNumber: 2 } }, '无效或重复页面'],
  ['a page without its picture', { page: { imagePath: null } }, '缺少 image assetRef'],
  ['a picture outside the book', { page: { imagePath: 'assets/../1.webp' } }, 'image assetRef 格式无效'],
  ['half of a size', { page: { imageWidth: 600 } }, '必须同时存在'],
  ['a size that is none', { page: { imageWidth: 600.5, imageHeight: 400 } }, 'imageWidth 必须是正整数'],
  ['a page without a number', { page: { pageNumber: null } }, 'pageNumber 必须大于 0'],
  ['words that are not those of the text', { sentence: { readerWords: [] } }, '与正文不一致'],
  ['another revision inside', { document: { revisionId: 4 } }, 'revision mismatch'],
])('a book with %s is refused', (_, changes, message) => {
  expect(() => parseReaderModel(book(changes))).toThrow(message);
});

test('a fault names its page and sentence', () => {
  const broken = { sentence: { sentenceId: '' } };
  expect(() => parseReaderModel(book(broken))).toThrow(
    expect.objectContaining({ cause: expect.objectContaining({ message: 'pages[1].sentences[0]' }) }),
  );
});
