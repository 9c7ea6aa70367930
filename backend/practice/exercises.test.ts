/*
 * Derives the exercises of each book in the two library folders, plus one deliberately altered
 * book, and checks them from two sides. The learning document is rendered per language, passed
 * through JSON and inspected as the app would receive it; the exercises themselves are answered
 * through the judge or searched for hints that give an answer away. All suites share one Exercises
 * instance and the list of books, both set up at load time, so a book is derived once and reused.
 * The last tests check the speech sounds and their recordings.
 */
import { existsSync, readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import type { QuestionSource } from '../library/book-source';
import { type Book, editionOf, Library, locales } from '../library/library';
import { inLanguage } from './exercise';
import { Exercises } from './exercises';
import { type Answer, judge } from './judge';
import { canBeToldApart, soundsOf, speechSounds } from './speech-sounds';

/* What the app's readers demand of a learning document: one fault in it, and the book doesn't open. */

interface Option {
  readonly id: string;
  readonly text: string;
}

/**
 * One loose shape for every kind of exercise: what only some kinds carry is optional here, and the
 * tests demand it by type or section.
 */
interface Asked {
  readonly exercise_id: string;
  readonly type: string;
  readonly instruction: string;
  readonly prompt?: string;
  /**
   * An exercise has its pieces under options or under tiles; checkAsked reads whichever is there.
   */
  readonly options?: readonly Option[];
  readonly tiles?: readonly Option[];
  readonly word_refs?: readonly string[];
  readonly prompt_segments?: readonly { readonly text: string; readonly blank: boolean }[];
  /**
   * Start and end count characters in the joined sentence, where the blank takes up nine; end is
   * exclusive, as slice takes it.
   */
  readonly prompt_lookup_words?: readonly { readonly surfaceWord: string; readonly start: number; readonly end: number }[];
  readonly learning_refs?: readonly string[];
  readonly prompt_translation?: string;
  readonly audio_asset_ref?: string;
  readonly category?: string;
  readonly material_id?: string;
  readonly slot_prefixes?: readonly string[];
  readonly meaning?: string;
}

// oxlint-disable-next-line typescript/no-explicit-any -- a document as it is sent
type Document = any;

/**
 * The folders are relative, so the tests have to run from the root of the project.
 */
const finished = ['backend/fixtures/books', 'backend/books'].flatMap((folder) => new Library(folder).books);
/**
 * A slice instead of an index keeps this an empty list when there is no book, so halfWritten never
 * gets undefined.
 */
const books = [...finished, ...finished.slice(0, 1).map(halfWritten)];
const exercises = new Exercises();
const documents = books.flatMap((book) =>
  book.locales.map((locale) => {
    // The round trip drops every key whose value is undefined, just as sending does. A section
    // without exercises is therefore absent below, not present and empty.
    const content: Document = JSON.parse(JSON.stringify(exercises.of(book).content(locale)));
    return { name: `${book.key} in ${locale}`, book, content };
  }),
);

/** Some questions have too few or too many wrong answers yet. */
function halfWritten({ source, ...book }: Book): Book {
  // Numbered texts keep the made-up answers different from each other, so they can't fail the
  // check for equal options.
  const withWrong = <T extends QuestionSource>(question: T, count: number): T => ({
    ...question,
    wrong: Array.from({ length: count }, (_, index) => `wrong ${index}`),
  });
  const questions = source.questions.map((question, index) => withWrong(question, index === 0 ? 2 : 3));
  // The originals stay, and copies follow them with 1 and 5 wrong answers. With the right one that
  // makes 2 and 6, just outside the 3 to 5 that BookExercises keeps.
  const scenes = source.scenes.map((scene) => ({
    ...scene,
    questions: [...scene.questions, ...scene.questions.flatMap((question) => [withWrong(question, 1), withWrong(question, 5)])],
  }));
  // The spread makes a new object, and Exercises caches by object, so this book gets exercises of
  // its own. The key also seeds the mixing.
  return { ...book, key: 'half-written', source: { ...source, questions, scenes } };
}

/**
 * Both bounds are inclusive. A type that is not listed falls back to 0 and 0 in checkAsked, so it
 * fails as soon as it has an option.
 */
const sizes: Readonly<Record<string, readonly [least: number, most: number]>> = {
  word_match: [3, 6],
  letter_spelling: [1, 24],
  story_gap: [3, 4],
  word_cross: [3, 8],
  single_choice: [3, 5],
  fill_blank: [3, 5],
  ordering: [3, 5],
  phonetic_assembly: [7, 32],
};

/**
 * Holds for every exercise with options or tiles, whatever its section; the place only names the
 * exercise in a failure.
 */
function checkAsked(asked: Asked, place: string): void {
  const options = asked.options ?? asked.tiles ?? [];
  const [least, most] = asked.type === 'single_choice' && asked.audio_asset_ref ? [2, 5] : (sizes[asked.type] ?? [0, 0]);
  expect(options.length, `${place}, options`).toBeGreaterThanOrEqual(least);
  expect(options.length, `${place}, options`).toBeLessThanOrEqual(most);
  const texts = [asked.exercise_id, asked.instruction, ...options.flatMap(({ id, text }) => [id, text])];
  // The sentence of a story gap is in its segments, so a prompt is not demanded there. Anywhere
  // else a missing one becomes an empty text and fails in the loop.
  if (asked.type !== 'story_gap') texts.push(asked.prompt ?? '');
  for (const text of texts) expect(text.trim(), `${place}, a text`).not.toBe('');
  expect(new Set(options.map(({ id }) => id)).size, `${place}, names of options`).toBe(options.length);
  // Letters, sounds and words to put in order may repeat, as the two t in "letter" do. Among
  // choices, two equal texts would leave the child unable to tell the right one.
  if (!asked.tiles && asked.type !== 'phonetic_assembly' && asked.type !== 'ordering')
    expect(new Set(options.map(({ text }) => text.toLowerCase())).size, `${place}, equal options`).toBe(options.length);
}

describe.each(documents)('$name', ({ book, content }) => {
  const { word_practice: words, word_cross: cross, original_typing: typing, practice_sections: sections } = content;

  test('every exercise that can be answered is sent to the app', () => {
    const answerable = exercises.of(book).modules.flatMap((practice) => practice.exercises.map(({ id }) => id));
    const sent = JSON.stringify(content);
    // The search runs over the whole text, so it doesn't matter which section holds the exercise.
    // It relies on JSON.stringify putting no space after the colon.
    expect(answerable.filter((id) => !sent.includes(`"exercise_id":"${id}"`))).toEqual([]);
    // The text of a recording comes after the answers to all of these.
    const recorded = exercises.of(book).modules.flatMap(({ recordings = [] }) => recordings);
    const awaited = recorded.flatMap(({ id }) => exercises.of(book).recording(id).exerciseIds);
    expect(awaited.filter((id) => !answerable.includes(id))).toEqual([]);
  });

  test('words are practised with their meaning, their letters and their place in the story', () => {
    const types = { word_match: 'word_match', word_spelling: 'letter_spelling', story_gap: 'story_gap' };
    const ids = Object.entries(types).flatMap(([section, type]) => {
      const asked: readonly Asked[] = words.sections[section].exercises;
      for (const exercise of asked) {
        checkAsked(exercise, exercise.exercise_id);
        expect(exercise).toMatchObject({ type, word_refs: [expect.stringMatching(/\S/)] });
        if (type !== 'story_gap') continue;
        const joined = exercise.prompt_segments?.map(({ text, blank }) => (blank ? '  _____  ' : text)).join('') ?? '';
        expect(joined.match(/ {2}_{5} {2}/g)).toHaveLength(1);
        let end = 0;
        for (const word of exercise.prompt_lookup_words ?? []) {
          // Each word starts at or after the end of the one before, so the words are in order and
          // never overlap.
          expect(word.start).toBeGreaterThanOrEqual(end);
          expect(joined.slice(word.start, word.end)).toBe(word.surfaceWord);
          // Without the parentheses the brace would open a block instead of an assignment.
          ({ end } = word);
        }
      }
      return asked.map(({ exercise_id }) => exercise_id);
    });
    expect(new Set(ids).size).toBe(ids.length);

    // The same sentence with another gap would fill this one.
    const gaps: readonly Document[] = words.sections.story_gap.exercises;
    // The translation stands for its sentence here: two gaps with the same translation count as
    // the same sentence.
    expect(new Set(gaps.map(({ source_translation }) => source_translation)).size).toBe(gaps.length);
  });

  test('the words of the crossword cross, fit, and bring letters to each other', () => {
    const { board } = cross;
    const count = cross.words.length;
    const [least, most] = { BEGINNER: [6, 7], INTERMEDIATE: [7, 9], ADVANCED: [9, 10] }[book.source.level] ?? [0, 0];
    expect(count).toBeGreaterThanOrEqual(least ?? 0);
    expect(count).toBeLessThanOrEqual(most ?? 0);
    // The order is compared as a set, so an id listed twice makes it too small and fails.
    expect([cross.exercises, board.slots, new Set(board.exercise_order)].map((list) => list.length ?? list.size)).toEqual([
      count,
      count,
      count,
    ]);
    // The board as filled so far: each cell with its letter and the directions of the words
    // through it.
    const letters = new Map<string, { letter: string; directions: string[] }>();
    // Words are laid in the order of solving, which matters: a shared cell counts as a crossing
    // only for the later word, the one that receives the letter.
    board.exercise_order.forEach((id: string, index: number) => {
      const slot = board.slots.find(({ exercise_id }: Document) => exercise_id === id);
      const asked = cross.exercises.find(({ exercise_id }: Document) => exercise_id === id);
      const { lemma } = cross.words.find(({ word_ref }: Document) => word_ref === slot.word_ref);
      checkAsked(asked, id);
      expect(asked).toMatchObject({ type: 'word_cross', word_refs: [slot.word_ref], board_id: board.board_id });
      expect(lemma).toMatch(/^[a-z]{3,8}$/);
      expect(slot.length).toBe(lemma.length);
      const sorted = (texts: readonly string[]) => texts.toSorted((a, b) => a.localeCompare(b)).join('');
      expect(sorted(asked.tiles.map(({ text }: Option) => text))).toBe(sorted(Array.from(lemma as string)));
      if (index === 0) expect(slot.direction).toBe('HORIZONTAL');
      const crossed = Array.from(lemma as string).flatMap((letter, offset) => {
        const [row, column] = slot.direction === 'VERTICAL' ? [slot.row + offset, slot.column] : [slot.row, slot.column + offset];
        expect(row >= 0 && row < board.row_count && column >= 0 && column < board.column_count, `${id} is on the board`).toBe(
          true,
        );
        const cell = letters.get(`${row} ${column}`);
        letters.set(`${row} ${column}`, { letter, directions: [...(cell?.directions ?? []), slot.direction] });
        if (!cell) return [];
        // The cell as it was before this word must hold the same letter and exactly one direction,
        // the other one. Two words running over each other in one direction fail here, and so does
        // a third word through a cell.
        expect(cell).toEqual({ letter, directions: [expect.not.stringMatching(slot.direction)] });
        return [{ offset, letter }];
      });
      expect(crossed.length > 0, `${id} crosses a word`).toBe(index > 0);
      const fixed = slot.fixed_tiles.map(({ offset, tile_id }: Document) => ({
        offset,
        letter: asked.tiles.find(({ id: tile }: Option) => tile === tile_id).text,
      }));
      // The letters given in advance are exactly those that earlier words bring. If "cat" lies
      // across and "tea" goes down from its last letter, "tea" has one fixed tile: offset 0,
      // letter t. The first word has none.
      expect(fixed).toEqual(crossed);
    });
    expect(Math.max(board.row_count, board.column_count)).toBeLessThanOrEqual(9);
  });

  test('the story to type is whole and counted, in signs that keyboards have', () => {
    const { exercise } = typing;
    expect(exercise).toMatchObject({
      exercise_id: 'original_typing_001',
      type: 'text_typing',
      sentence_count: book.story.length,
    });
    // Each curly quote becomes one straight one, so the replacement never changes the length that
    // is counted below.
    const plain = (text: string) => text.replaceAll(/[“”]/g, '"').replaceAll('’', "'");
    let total = 0;
    for (const { sentence_id, text_en, translation } of exercise.sentences) {
      expect(sentence_id).toMatch(/^page_\d{3}_sentence_\d{3}$/);
      // From space to tilde are the printable ASCII characters; a sentence has 1 to 500 of them.
      expect(plain(text_en)).toMatch(/^[ -~]{1,500}$/);
      expect(translation.trim()).not.toBe('');
      total += plain(text_en).length;
    }
    // Only the sentences themselves count, with nothing added between them.
    expect(exercise.total_chars).toBe(total);
  });

  test('every question of the other kinds has what its screen needs', () => {
    const items = new Set(book.studyItems.map(({ id }) => id));
    const ids: string[] = [];
    for (const [key, section] of Object.entries<{ readonly exercises: readonly Asked[] }>(sections)) {
      for (const asked of section.exercises) {
        const place = asked.exercise_id;
        ids.push(place);
        checkAsked(asked, place);
        // A missing list fails too: its set has size 0, while its length is undefined.
        expect(new Set(asked.learning_refs).size, `${place}, items`).toBe(asked.learning_refs?.length);
        expect(
          asked.learning_refs?.every((ref) => items.has(ref)),
          `${place}, items`,
        ).toBe(true);
        // A reading question may refer to no item, but it still needs the list, even if empty.
        if (key !== 'reading_comprehension') expect(asked.learning_refs, place).not.toHaveLength(0);
        if (asked.audio_asset_ref) expect(book.assets.get(asked.audio_asset_ref), place).toMatchObject({ mediaType: 'AUDIO' });
        if (key === 'phonetic_assembly') {
          const slots = asked.slot_prefixes?.length ?? 0;
          expect(slots).toBeGreaterThan(0);
          // Beyond one sound for each slot there are as many extra ones as slots, but at least 5
          // and at most 8: 3 slots give 3 + 5 = 8 options, 7 give 14, and 10 give 18.
          expect(asked.options).toHaveLength(slots + Math.min(8, Math.max(5, slots)));
          expect(asked.options?.every(({ text }) => speechSounds.includes(text))).toBe(true);
          expect(asked).toMatchObject({ type: key, audio_asset_ref: expect.anything(), meaning: expect.stringMatching(/\S/) });
        }
        if (key === 'listening_practice') {
          const category = expect.stringMatching(/^(word_meaning|sentence_meaning|scene_comprehension)$/);
          expect(asked).toMatchObject({ type: 'single_choice', category, audio_asset_ref: expect.anything() });
        }
        if (key === 'listening_practice' || key === 'reading_comprehension')
          expect(asked).toMatchObject({ type: 'single_choice', prompt_translation: expect.stringMatching(/\S/) });
      }
    }
    expect(new Set(ids).size).toBe(ids.length);
    const reading = sections.reading_comprehension;
    if (!reading) return;
    expect(reading).toMatchObject({ schema_version: '1.0' });
    expect(reading.paragraphs.flat()).toHaveLength(book.story.length);
    expect(reading.exercises.every(({ options }: Asked) => options?.length === 4)).toBe(true);
    // Passages divide the paragraphs without remainder: two with 3 and 4 need 7 paragraphs in all,
    // and 8 questions. Without passages there are 4 questions, and the sum stays 0.
    const paragraphs = (reading.passages ?? []).reduce((sum: number, passage: Document) => sum + passage.paragraph_count, 0);
    expect([reading.exercises.length, paragraphs]).toEqual(reading.passages ? [8, reading.paragraphs.length] : [4, 0]);
  });
});

test('words of any length, names, accents and emoji leave a book that can be practised on a keyboard', () => {
  const [book] = finished;
  if (!book) throw new Error('There is no book');
  const [word] = book.source.words;
  const [page] = book.source.pages;
  const [sentence] = page?.sentences ?? [];
  if (!word || !page || !sentence) throw new Error('The book is empty');
  // The third text has no letter at all, and the last has 3 + 500 + 5 = 508 characters, more than
  // the 500 allowed for typing.
  const texts = ['Zoë has a café… 🎉', 'It opens on Monday.', '👩‍👩‍👧‍👦', `${'a'.repeat(34)}!`, `So ${'very '.repeat(100)}good!`];
  const source = {
    ...book.source,
    pages: [{ sentences: texts.map((text) => ({ text, explained: { ...sentence.explained, en: text } })) }, ...book.source.pages],
    words: [...['Monday', 'a'.repeat(34)].map((own) => ({ ...word, word: own, inStory: own })), ...book.source.words],
  };
  const { word_practice: words, original_typing: typing }: Document = exercises
    .of({ ...book, ...editionOf({ ...book, source }) })
    .content('en');
  const typed = typing.exercise.sentences.slice(0, 3).map(({ text_en }: Document) => text_en);
  // The text of emoji alone is gone, so the third sentence typed is the fourth one given.
  expect(typed).toEqual(['Zoë has a café...', 'It opens on Monday.', `${'a'.repeat(34)}!`]);
  const spelled: readonly Asked[] = words.sections.word_spelling.exercises;
  // The added word of 34 letters would need more tiles than the 24 a spelling exercise may have.
  expect(Math.max(...spelled.map(({ tiles = [] }) => tiles.length))).toBeLessThanOrEqual(24);
  // The capital letter is part of the check: a name must not be lowered among the options.
  expect(JSON.stringify(words.sections.story_gap.exercises)).toContain('"text":"Monday"');
});

test.each(books)('a child who follows the corrections passes every exercise of $key, and reads why', (book) => {
  for (const { module, exercises: asked } of exercises.of(book).modules) {
    for (const { id, solution, explanation } of asked) {
      // A wrong answer for each way: the first choice that isn't right, the pieces just as they
      // are delivered, or an "x" for each sentence. For an order this also proves that the mixing
      // never delivers the solution.
      const wrong: Answer =
        solution.by === 'choice'
          ? (solution.ids.find((name) => name !== solution.right) ?? '')
          : solution.by === 'order'
            ? solution.pieces.slice(0, solution.right.length).map((piece) => piece.id)
            : { durationMs: 1, sentences: Object.fromEntries(solution.sentences.map((sentence) => [sentence.id, 'x'])) };
      const first = judge(solution, wrong);
      expect(first.correct, `${id} as it is delivered`).toBe(false);
      // Where the judge returns no correct answer, the expected sentences are typed back, with
      // spaces around them that must not cost a point.
      const right: Answer = first.correctAnswer ?? {
        durationMs: 1,
        sentences: Object.fromEntries(
          (first.sentenceResults ?? []).map(({ sentenceId, expected }) => [sentenceId, ` ${expected}  `]),
        ),
      };
      const second = judge(solution, right);
      expect(second, id).toMatchObject({ correct: true, score: second.maxScore });
      if (module.code !== 'ORIGINAL_TYPING')
        for (const locale of locales) expect(inLanguage(explanation, locale).trim(), id).not.toBe('');
    }
  }
});

test.each(books)('always tapping the same place does not help in $key', (book) => {
  for (const { module, exercises: asked } of exercises.of(book).modules) {
    const choices = asked.flatMap(({ solution }) => (solution.by === 'choice' ? [solution] : []));
    // Names are single letters, so the right answers of a module read as one string, such as
    // "ACBDA".
    const rights = choices.map(({ right }) => right).join('');
    // An even share, rounded up, by the smallest number of options: 10 questions with 4 options
    // allow each name 3 times. Without choices the string is empty and both checks pass.
    const fair = Math.ceil(choices.length / Math.min(...choices.map(({ ids }) => ids.length)));
    for (const name of rights) expect(rights.split(name).length - 1, `${module.code}: ${rights}`).toBeLessThanOrEqual(fair);
    expect(rights, module.code).not.toMatch(/(.)\1\1/);
  }
});

test.each(books)('no English text beside a question of $key tells its answer', (book) => {
  for (const { module, exercises: asked } of exercises.of(book).modules) {
    if (module.code !== 'STORY_GAP' && module.code !== 'PHRASE_PRACTICE') continue;
    for (const { id, solution, shown } of asked) {
      const { type, prompt, prompt_segments, source_translation, options }: Document = shown('en');
      const answer: string = options.find((option: Option) => solution.by === 'choice' && option.id === solution.right).text;
      // A phrase and its meaning may share small words such as "the" or "one".
      const telling = type === 'single_choice' ? prompt.match(/[a-z]{4,}/gi) : [answer];
      // The two kinds are checked in opposite directions: words of the prompt must not be in the
      // right phrase, and the word for a gap must not be in the English translation. Parts of
      // words count, so "look" is also found in "looking".
      const read: string = type === 'single_choice' ? answer : (source_translation ?? '');
      for (const word of telling ?? []) expect(read.toLowerCase(), `${module.code} ${id}`).not.toContain(word.toLowerCase());
      const forms = book.source.words.filter(({ word, inStory = word }) => inStory.toLowerCase() === answer);
      const sentence = JSON.stringify(prompt_segments ?? '')
        .toLowerCase()
        .match(/[a-z]+/g);
      // If the gap takes "went" and the word is "go", the sentence must not show "go". The
      // sentence is a list of whole words here, so "good" would pass.
      for (const { word } of forms) expect(sentence, `${id} shows another form`).not.toContain(word);
    }
  }
});

test.each(books)('the patterns and the grammar of $key have to be read: their form alone matches no answer', (book) => {
  const { patterns, grammar } = book.source;
  const forms = [...patterns.map(({ pattern }) => pattern), ...grammar.map(({ form }) => form)];
  for (const { module, exercises: asked } of exercises.of(book).modules) {
    if (module.code !== 'SENTENCE_PRACTICE' && module.code !== 'GRAMMAR_PRACTICE') continue;
    // The choices print the words of a form in their order.
    const ways = asked.map(({ solution }) => solution.by);
    // Sorted and reversed, "order" comes before "choice", so all exercises in ordering precede the
    // first choice that would print their solution.
    expect(ways, module.code).toEqual(ways.toSorted().toReversed());
    for (const [locale, { id, shown }] of book.locales.flatMap((language) => asked.map((one) => [language, one] as const))) {
      const { type, prompt, options }: Document = shown(locale);
      // An ordering must not have a bare form as its prompt. A choice must not show an ellipsis or
      // end like a sentence, since either would match it to a form by its looks.
      if (type === 'ordering') expect(forms, `${id} in ${locale} shows its order`).not.toContain(prompt);
      else for (const { text } of options) expect(text, `${id} in ${locale}`).not.toMatch(/…|[?？！。]$/);
    }
  }
});

test.each([
  ['/hɪl/', true],
  ['/ˈsliːpi/', false],
  ['/ʌmˈbrelə/', false],
])('a word is built from its sounds only when a child can tell them apart: %s', (phonetic, expected) => {
  expect(canBeToldApart((soundsOf(phonetic) ?? []).map(({ sound }) => sound))).toBe(expected);
});

test('every speech sound has its recording in the app', () => {
  const folder = 'public/assets/audio/phonemes';
  const sounds = JSON.parse(readFileSync('src/practice/phonetic/recordings.json', 'utf8')) as Record<string, string>;
  // Equal sorted lists mean that no sound lacks a recording and no recording belongs to an unknown
  // sound.
  expect(Object.keys(sounds).sort()).toEqual([...speechSounds].sort());
  for (const file of Object.values(sounds)) expect(existsSync(`${folder}/${file}`), file).toBe(true);
});
