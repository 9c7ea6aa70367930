import { Hono } from 'hono';
import { answer, revisionChanged } from '../server/answers';
import type { Backend } from '../server/backend';
import { localized } from '../library/book-documents';
import type { Explained } from '../library/book-source';
import { contentLocaleOf } from '../library/books';

interface Module {
  readonly code: string;
  readonly group: 'WORD_PRACTICE' | 'INTERACTIVE_PRACTICE';
  readonly title: Required<Explained>;
}

const modules: readonly Module[] = [
  { code: 'WORD_MATCH', group: 'WORD_PRACTICE', title: { 'zh-Hans': '中英配对', en: 'Word matching', ja: '単語マッチ' } },
  { code: 'LETTER_SPELLING', group: 'WORD_PRACTICE', title: { 'zh-Hans': '字母拼词', en: 'Letter spelling', ja: 'つづり' } },
  { code: 'WORD_CROSS', group: 'WORD_PRACTICE', title: { 'zh-Hans': '交叉拼词', en: 'Word cross', ja: 'クロスワード' } },
  { code: 'STORY_GAP', group: 'WORD_PRACTICE', title: { 'zh-Hans': '故事补词', en: 'Story gaps', ja: 'お話のあなうめ' } },
  {
    code: 'PHRASE_PRACTICE',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '短语练习', en: 'Phrase practice', ja: 'フレーズ練習' },
  },
  {
    code: 'SENTENCE_PRACTICE',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '句型练习', en: 'Sentence practice', ja: '文のかたち練習' },
  },
  {
    code: 'GRAMMAR_PRACTICE',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '语法练习', en: 'Grammar practice', ja: '文法練習' },
  },
  {
    code: 'READING_COMPREHENSION',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '阅读理解', en: 'Reading comprehension', ja: '読解' },
  },
  {
    code: 'ORIGINAL_TYPING',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '原文打字', en: 'Story typing', ja: 'お話タイピング' },
  },
  {
    code: 'PHONETIC_ASSEMBLY',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '音标组装', en: 'Phonetic assembly', ja: '発音記号パズル' },
  },
  {
    code: 'LISTENING_WORD_MEANING',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '听词选义', en: 'Listen for words', ja: '単語のききとり' },
  },
  {
    code: 'LISTENING_SENTENCE_MEANING',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '听句选意', en: 'Listen for sentences', ja: '文のききとり' },
  },
  {
    code: 'LISTENING_SCENE_COMPREHENSION',
    group: 'INTERACTIVE_PRACTICE',
    title: { 'zh-Hans': '情景听力', en: 'Listen to a scene', ja: '場面のききとり' },
  },
];

/** What a child has answered in a book, and how far each kind of exercise is from its badge. No book has exercises yet. */
export function exercises({ library, sessions: { signedIn } }: Backend): Hono {
  return new Hono().get('/api/v2/learning/books/:bookKey/exercise-attempts', signedIn, (c) => {
    const locale = contentLocaleOf(c);
    const book = library.getIn(locale, c.req.param('bookKey'));
    if (c.req.query('revisionId') !== String(book.revisionId)) throw revisionChanged();
    const moduleBadges = modules.map(({ code, group, title }) => ({
      moduleCode: code,
      title: title[locale],
      group,
      supported: false,
      requiredExerciseCount: 0,
      passedExerciseCount: 0,
      awarded: false,
      awardedAt: null,
      seen: false,
    }));
    return answer(c, localized(book, locale, { bookKey: book.key, revisionId: book.revisionId, attempts: [], moduleBadges }));
  });
}
