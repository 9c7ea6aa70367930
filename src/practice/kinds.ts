/*
 * Turns the document of a book into the exercises it can offer. Each entry of exerciseKinds pairs
 * a reader, which makes content from the document, with the page that shows this content and the
 * settings for its group and counting. openExercises lets the kinds try the document in list
 * order, keeps those that find something and then makes sure that no exercise id occurs twice.
 * Pages are imported on demand, so opening a book needs the readers but not the code of the pages.
 */
import { FormatError } from '../base/errors';
import type { JsonObject } from '../base/json';
import type { LearningItemContext } from '../lessons/learning-items';
import { laterPage } from '../ui/later-page';
import { matchingQuestions, storyGapQuestions } from './choice/content';
import { kind, type ExerciseKind, type OpenExercise } from './exercise-kind';
import { recordingsOf } from './listening/content';
import { phoneticQuestions } from './phonetic/content';
import { parseReadingPassages } from './reading/content';
import { sectionQuestions } from './section-questions';
import { spellingQuestions } from './spelling/content';
import { parseOriginalTypingPackage } from './typing/content';
import { parseWordCrossPackage } from './word-cross/content';

/**
 * The import stands inside a function, so the module is fetched when the loader runs. A static
 * import of a page here would load it along with this list.
 */
const QuestionsPage = laterPage(async () => (await import('./questions-page')).QuestionsPage, 'practice');
const WordPracticePage = laterPage(async () => (await import('./questions-page')).WordPracticeView, 'practice');
const SpellingPage = laterPage(async () => (await import('./spelling/spelling-page')).SpellingPage, 'practice');
const WordCrossPage = laterPage(async () => (await import('./word-cross/word-cross-view')).WordCrossView, 'practice');
/**
 * TranscriptView, which stands inside this page, takes its texts from the same two names.
 */
const ListeningPage = laterPage(async () => (await import('./listening/listening-page')).ListeningPage, 'practice', 'reader');
const PhoneticPage = laterPage(
  async () => (await import('./phonetic/phonetic-item-panel')).PhoneticItemPanel,
  'practice',
  'learning',
);
const ReadingPage = laterPage(async () => (await import('./reading/reading-page')).ReadingPage, 'practice', 'reader');

const TypingPage = laterPage(
  async () => (await import('./typing/original-typing-page')).OriginalTypingPage,
  'practice',
  'reader',
);

/**
 * Keeps the order of the questions, which is the order in which openExercises returns the ids.
 */
const ids = (questions: readonly { readonly id: string }[]) => questions.map(({ id }) => id);

/**
 * Shared settings come first in an entry, so that whatever the entry names after the spread
 * replaces them. Reading comprehension, for example, turns tells from 'passed' into 'answered'.
 */
const ofWords = { group: 'words', counts: 'words', tells: 'passed', exerciseIds: ids } as const;
const ofSection = { group: 'exercises', counts: 'exercises', tells: 'passed', exerciseIds: ids, Page: QuestionsPage } as const;

/** For exercises in parts that have questions of their own. */
const idsWithin = (parts: readonly { readonly questions: Parameters<typeof ids>[0] }[]) =>
  ids(parts.flatMap(({ questions }) => questions));

/**
 * Counts by exercises as ofSection does, but its content is recordings, so the ids come from the
 * questions within: two recordings with two questions and one give three ids. They must come from
 * questions and not from asked, which also holds questions of other listening categories. Those
 * would then appear under several kinds, and openExercises would refuse the book.
 */
const listening = {
  ...ofSection,
  group: 'listening',
  tone: 'teal',
  tells: 'answered',
  exerciseIds: idsWithin,
  Page: ListeningPage,
} as const;

/** All exercises of the app. A new one is a folder and a line at the end: test ids count the places of the others. */
export const exerciseKinds: readonly ExerciseKind[] = [
  kind({
    ...ofWords,
    id: 'word-match',
    module: 'WORD_MATCH',
    tone: 'teal',
    read: matchingQuestions,
    Page: WordPracticePage,
  }),
  kind({
    ...ofWords,
    id: 'word-spelling',
    module: 'LETTER_SPELLING',
    tone: 'sun',
    read: spellingQuestions,
    Page: SpellingPage,
  }),
  kind({
    ...ofWords,
    id: 'word-cross',
    module: 'WORD_CROSS',
    tone: 'teal',
    read: parseWordCrossPackage,
    // The content here is one object and not a list. Each of its words is an exercise with an id
    // of its own.
    exerciseIds: ({ words }) => ids(words),
    Page: WordCrossPage,
  }),
  kind({
    ...ofWords,
    id: 'story-gap',
    module: 'STORY_GAP',
    tone: 'coral',
    read: storyGapQuestions,
    Page: WordPracticePage,
  }),
  kind({
    ...ofSection,
    id: 'phrase-practice',
    module: 'PHRASE_PRACTICE',
    tone: 'teal',
    read: (document) => sectionQuestions(document, 'phrase_practice'),
  }),
  kind({
    ...ofSection,
    id: 'sentence-practice',
    module: 'SENTENCE_PRACTICE',
    tone: 'coral',
    // The key in the document differs from the id of this kind, so it can't be derived from it.
    read: (document) => sectionQuestions(document, 'sentence_pattern_practice'),
  }),
  kind({
    ...ofSection,
    id: 'grammar-practice',
    module: 'GRAMMAR_PRACTICE',
    tone: 'sun',
    read: (document) => sectionQuestions(document, 'grammar_practice'),
  }),
  kind({
    ...ofSection,
    id: 'reading-comprehension',
    module: 'READING_COMPREHENSION',
    tone: 'sun',
    tells: 'answered',
    read: parseReadingPassages,
    exerciseIds: idsWithin,
    Page: ReadingPage,
  }),
  kind({
    ...ofSection,
    group: 'listening',
    id: 'phonetic-assembly',
    module: 'PHONETIC_ASSEMBLY',
    tone: 'coral',
    tells: 'answered',
    read: phoneticQuestions,
    Page: PhoneticPage,
  }),
  kind({ ...listening, id: 'listening-word-meaning', module: 'LISTENING_WORD_MEANING', read: recordingsOf('word_meaning') }),
  kind({
    ...listening,
    id: 'listening-sentence-meaning',
    module: 'LISTENING_SENTENCE_MEANING',
    read: recordingsOf('sentence_meaning'),
  }),
  kind({
    ...listening,
    id: 'listening-scene-comprehension',
    module: 'LISTENING_SCENE_COMPREHENSION',
    read: recordingsOf('scene_comprehension'),
  }),
  kind({
    ...ofSection,
    id: 'original-typing',
    module: 'ORIGINAL_TYPING',
    tone: 'coral',
    counts: 'sentences',
    read: parseOriginalTypingPackage,
    // The whole text is one exercise with one id, however many sentences it has.
    exerciseIds: ({ id }) => [id],
    // Needed because the ids don't tell the count here: a text of five sentences has one id but
    // counts as five.
    countOf: ({ sentences }) => sentences.length,
    Page: TypingPage,
  }),
];

/** What a book has to play with. */
export function openExercises(document: JsonObject, tools: LearningItemContext): readonly OpenExercise[] {
  // A kind that the book doesn't have gives nothing, and the empty list makes flatMap leave it
  // out. A document without exercises thus gives an empty list and no error. What a reader throws
  // isn't caught here, so one bad exercise refuses the whole book.
  const found = exerciseKinds.flatMap((candidate) => candidate.open(document, tools) ?? []);
  const all = found.flatMap(({ exerciseIds }) => exerciseIds);
  // Compares the ids of all kinds together, because the same id can stand in two different kinds.
  // For match, spell, gap, gap the set has three entries and the list four, so the book is
  // refused.
  if (new Set(all).size !== all.length) throw new FormatError('练习数据包含无效或重复题目');
  return found;
}
