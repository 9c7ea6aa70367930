/*
 * Turns a loaded book into the JSON documents that the app reads: its catalogue entry, the pages
 * for reading and the items for learning. All texts are picked for one locale. The two content
 * builders return only the inner part, which `localized` wraps with the identity of the book,
 * whereas a catalogue entry carries that identity itself. Nothing here changes the book.
 */
import { cover, pictureOf, recordingOf } from './asset-names';
import type { Explained } from './book-source';
import type { Book, Locale } from './library';
import { clipOf } from './recorded';
import { highlight, type StorySentence } from './story';
import type { StudyItem } from './study-items';

type Json = Readonly<Record<string, unknown>>;

/** Which contents, in which language, an answer holds: the same in every answer about the book. */
function identityOf(book: Book, locale: Locale): Json {
  // Takes for granted that the book has the locale, as the resolved one is simply the requested
  // one. A caller that can't be sure has to replace `resolvedContentLocale`, as `catalogueEntry`
  // does.
  return {
    projectionVersion: 2,
    bookKey: book.key,
    revisionId: book.revisionId,
    revisionNumber: book.source.revision,
    contentSha256: book.contentSha256,
    requestedContentLocale: locale,
    resolvedContentLocale: locale,
    availableContentLocales: book.locales,
  };
}

/** What the app reads about one book in one language. */
export function localized(book: Book, locale: Locale, content: Json): Json {
  return { ...identityOf(book, locale), content };
}

export function catalogueEntry(book: Book, locale: Locale, sign: (assetRef: string) => string): Json {
  const contentAvailable = book.locales.includes(locale);
  const { source, recordings } = book;
  // Without recordings each sentence of the story counts as five seconds, so 12 sentences give 60.
  const seconds = recordings?.pages.reduce((sum, page) => sum + page.seconds, 0) ?? book.story.length * 5;
  // The identity has to be spread first, so that the `resolvedContentLocale` below it replaces the
  // one it brings. A book that lacks the locale is still listed, with null there.
  return {
    ...identityOf(book, locale),
    resolvedContentLocale: contentAvailable ? locale : null,
    contentAvailable,
    title: source.title,
    level: source.level,
    cefrLevel: { BEGINNER: 'PRE_A1', INTERMEDIATE: 'A1', ADVANCED: 'A2' }[source.level],
    accessReason: 'FREE',
    pageCount: source.pages.length,
    estimatedDurationSeconds: Math.round(seconds),
    coverUrl: sign(cover),
    subtitle: displayText(source.subtitle, locale),
    description: displayText(source.description, locale),
  };
}

/** A short text as the app reads it: with the languages that there are, when the one asked for is missing. */
export function displayText(texts: Partial<Explained>, locale: Locale): Json {
  // Only a missing text is unavailable; an empty one still counts as available.
  const text = texts[locale];
  const availableContentLocales = Object.keys(texts);
  return text === undefined
    ? { status: 'UNAVAILABLE', text: null, resolvedContentLocale: null, availableContentLocales }
    : { status: 'AVAILABLE', text, resolvedContentLocale: locale, availableContentLocales };
}

/**
 * The reader and learning contents name their pictures and recordings by plain paths and send this
 * path along for signing. The cover in the catalogue is signed already.
 */
const mediaSignPath = (book: Book): string => `/api/v1/fennostradas/${book.key}/media/sign`;

export function readerContent(book: Book, locale: Locale): Json {
  return {
    mediaSignPath: mediaSignPath(book),
    pages: book.pictures.map(({ width, height }, index) => {
      // Pages count from 1 in the order of the pictures. The pictures decide which pages there
      // are: a sentence whose page has no picture shows up nowhere.
      const pageNumber = index + 1;
      const sentences = book.story.filter((sentence) => sentence.pageNumber === pageNumber);
      // The timeline leaves out sentences without a time, so it can be shorter than `sentences`.
      // The two belong together by sentence id, not by position. A hint of one word starts and
      // ends at the same word id.
      return {
        pageNumber,
        imagePath: pictureOf(pageNumber),
        imageWidth: width,
        imageHeight: height,
        audioPath: book.assets.has(recordingOf(pageNumber)) ? recordingOf(pageNumber) : null,
        timeline: {
          sentences: sentences.flatMap(({ id, time }) =>
            time ? [{ sentence_id: id, start_seconds: time.start, end_seconds: time.end }] : [],
          ),
        },
        sentences: sentences.map(({ id, text, explained, hints }) => ({
          sentenceId: id,
          displayTextEn: text,
          translation: explained[locale],
          annotations: hints.map((hint) => ({
            type: hint.words.length === 1 ? 'WORD' : 'PHRASE',
            startReaderWordId: hint.words[0]?.readerWordId,
            endReaderWordId: hint.words.at(-1)?.readerWordId,
            gloss: hint.gloss[locale],
          })),
        })),
      };
    }),
  };
}

/**
 * `key` names the section in the answer, `section` is the value that study items carry. The
 * sections are sent in this order, and one without items keeps its title and an empty list.
 */
const sections = [
  { key: 'vocabulary', section: 'word', title: { 'zh-Hans': '重点单词', en: 'Key words', ja: 'だいじな単語' } },
  { key: 'phrases', section: 'phrase', title: { 'zh-Hans': '实用短语', en: 'Useful phrases', ja: '役立つフレーズ' } },
  { key: 'sentence_patterns', section: 'sentence', title: { 'zh-Hans': '常用句型', en: 'Sentence patterns', ja: '文のかたち' } },
  { key: 'grammar', section: 'grammar', title: { 'zh-Hans': '基础语法', en: 'Grammar basics', ja: '文法のきほん' } },
] as const;

/**
 * Looked up by the part of speech that a word's source gives. For a name that isn't listed the
 * lookup yields undefined, and the field drops out of the JSON.
 */
export const partsOfSpeech: Readonly<Record<string, Explained>> = {
  noun: { 'zh-Hans': '名词', en: 'noun', ja: '名詞' },
  verb: { 'zh-Hans': '动词', en: 'verb', ja: '動詞' },
  adjective: { 'zh-Hans': '形容词', en: 'adjective', ja: '形容詞' },
  adverb: { 'zh-Hans': '副词', en: 'adverb', ja: '副詞' },
  preposition: { 'zh-Hans': '介词', en: 'preposition', ja: '前置詞' },
  pronoun: { 'zh-Hans': '代词', en: 'pronoun', ja: '代名詞' },
  conjunction: { 'zh-Hans': '连词', en: 'conjunction', ja: '接続詞' },
  interjection: { 'zh-Hans': '感叹词', en: 'interjection', ja: '感動詞' },
  number: { 'zh-Hans': '数词', en: 'number', ja: '数詞' },
};

export function learningContent(book: Book, locale: Locale): Json {
  return {
    schema_version: '2.11',
    title: book.source.title,
    level: book.source.level,
    mediaSignPath: mediaSignPath(book),
    learning_sections: Object.fromEntries(
      sections.map(({ key, section, title }) => [
        key,
        {
          title: title[locale],
          items: book.studyItems.filter((item) => item.section === section).map((item) => studyItem(book, locale, item)),
        },
      ]),
    ),
  };
}

/**
 * The same item can take one form in the story and another in the example, so each sentence is
 * highlighted with its own form. The further story examples use the form from the story.
 * Recordings are looked up by the spoken text itself.
 */
function studyItem(book: Book, locale: Locale, item: StudyItem): Json {
  const { sentence, example, shown } = item;
  return {
    learning_id: item.id,
    ...headwordOf(book, item, locale),
    meaning: item.source.meaning[locale],
    form_in_story: item.inStory,
    source_sentence_en: sentence.text,
    source_sentence_en_segments: highlight(sentence.text, shown.inStory),
    source_sentence_lookup_words: sentence.words,
    source_translation: sentence.explained[locale],
    source_sentence_audio_path: clipOf(book, sentence.text),
    story_examples: item.more.map((other) => storyExample(book, locale, other, shown.inStory)),
    example_en: example.text,
    example_en_segments: highlight(example.text, shown.inExample),
    example: example.explained[locale],
    example_audio_path: clipOf(book, example.text),
  };
}

/**
 * The fields that differ between the sections; `studyItem` spreads them between the id and the
 * meaning, so a name used here must not recur further down there. The section tells which shape
 * `source` has. Grammar items get no pronunciation, as they have a title and a form instead of
 * something to speak.
 */
function headwordOf(book: Book, item: StudyItem, locale: Locale): Json {
  switch (item.section) {
    case 'word': {
      const { word, phonetic, american, partOfSpeech, formRelation } = item.source;
      // `word` and `phonetic_uk` hold the main spelling and sound. `us_variant` is filled only
      // when the source has an American form, and its note may be missing even then.
      return {
        word,
        pronunciation_audio_path: clipOf(book, word),
        phonetic_uk: phonetic,
        part_of_speech: partsOfSpeech[partOfSpeech]?.[locale],
        form_relation: formRelation?.[locale],
        us_variant: american && { spelling: american.spelling, phonetic: american.phonetic, note: american.note?.[locale] },
      };
    }
    case 'phrase': {
      const { phrase, rule } = item.source;
      return { phrase, pronunciation_audio_path: clipOf(book, phrase), rule: rule?.[locale] };
    }
    case 'sentence': {
      const { pattern, title, use } = item.source;
      return { pattern, pronunciation_audio_path: clipOf(book, pattern), title: title[locale], use: use[locale] };
    }
    case 'grammar': {
      const { title, form, rule } = item.source;
      return { title: title[locale], form, rule: rule[locale] };
    }
  }
}

/**
 * Has the same parts as the source sentence in `studyItem`, but under other field names, so a
 * change to one usually concerns both.
 */
function storyExample(book: Book, locale: Locale, sentence: StorySentence, shown: string): Json {
  return {
    text_en: sentence.text,
    text_en_segments: highlight(sentence.text, shown),
    source_sentence_lookup_words: sentence.words,
    translation: sentence.explained[locale],
    audio_path: clipOf(book, sentence.text),
  };
}
