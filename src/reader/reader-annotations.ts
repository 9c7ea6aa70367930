import { isJsonObject } from '../base/json';
import type { ReaderWord } from './reader-words';

type ReaderAnnotationType = 'word' | 'phrase';

/** A short meaning shown under a word or a phrase of a sentence. */
export interface ReaderAnnotation {
  readonly type: ReaderAnnotationType;
  /** Indexes into the sentence's words, both included. */
  readonly startWordIndex: number;
  readonly endWordIndex: number;
  readonly gloss: string;
}

/** The hints of a book can't be trusted. Its text can: the book is shown without them. */
export class ReaderAnnotationFormatException extends Error {
  constructor(message: string) {
    super(message);
    this.name = 'ReaderAnnotationFormatException';
  }
}

function insist(condition: boolean, message: string): asserts condition {
  if (!condition) throw new ReaderAnnotationFormatException(message);
}

const strongPunctuationPattern = /[,;:!?—–…，。！？；：]/;
const cjkIdeographPattern = /[\u3400-\u4dbf\u4e00-\u9fff]/;
const markdownMarkPattern = /[<>`]|\*\*|__|\[[^\]]*]\(/;

function isGloss(gloss: unknown, locale: string | null): gloss is string {
  if (
    typeof gloss !== 'string' ||
    gloss === '' ||
    gloss !== gloss.trim() ||
    /[\r\n]/.test(gloss) ||
    markdownMarkPattern.test(gloss)
  )
    return false;
  if (locale === null || locale.startsWith('zh')) return Array.from(gloss).length <= 12 && cjkIdeographPattern.test(gloss);
  return !['en', 'vi', 'es', 'it'].includes(locale) || !cjkIdeographPattern.test(gloss);
}

/** `locale` is the language of the glosses; null for documents of the older kind, which are Chinese. */
export function parseReaderAnnotations(
  value: unknown,
  displayText: string,
  words: readonly ReaderWord[],
  locale: string | null,
): readonly ReaderAnnotation[] {
  if (value === undefined || value === null) return [];
  insist(Array.isArray(value) && value.length <= 3, 'annotations 必须是最多3项的数组');
  const glossKey = locale === null ? 'glossZh' : 'gloss';
  const keys = ['type', 'startReaderWordId', 'endReaderWordId', glossKey].toSorted().join();
  const annotations: ReaderAnnotation[] = [];
  for (const entry of value as readonly unknown[]) {
    insist(isJsonObject(entry), 'annotation 必须是对象');
    insist(Object.keys(entry).toSorted().join() === keys, 'annotation 字段无效');
    const { type } = entry;
    insist(type === 'WORD' || type === 'PHRASE', 'annotation type 无效');
    const start = words.findIndex(({ readerWordId }) => readerWordId === entry.startReaderWordId);
    const end = words.findIndex(({ readerWordId }) => readerWordId === entry.endReaderWordId);
    const [first, last] = [words[start], words[end]];
    insist(first !== undefined && last !== undefined && end >= start, 'annotation 词位无效');
    const width = end - start + 1;
    insist(type === 'WORD' ? width === 1 : width >= 2 && width <= 5, 'annotation 类型与词位宽度不一致');
    insist(start > (annotations.at(-1)?.endWordIndex ?? -1), 'annotations 无序或重叠');
    insist(
      type === 'WORD' || !strongPunctuationPattern.test(displayText.slice(first.start, last.end)),
      '短语 annotation 跨越强标点',
    );
    const gloss = entry[glossKey];
    insist(isGloss(gloss, locale), 'annotation gloss 格式无效');
    annotations.push({ type: type === 'WORD' ? 'word' : 'phrase', startWordIndex: start, endWordIndex: end, gloss });
  }
  return annotations;
}
