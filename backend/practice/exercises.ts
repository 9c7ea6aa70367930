import type { Editions } from '../library/editions';
import { type Book, exercisesVersion, type Locale } from '../library/library';
import { notFound } from '../server/answers';
import { type ExerciseAttempt, exerciseAttemptsOf, happenedAt } from '../server/learning-records';
import type { User } from '../server/sessions';
import type { Exercise, Json } from './exercise';
import { type Module, type ModuleCode, modules } from './modules';
import type { Practice, Recording } from './practice';
import { withRightPlacesSpread } from './right-places';

export interface ModuleOfBook extends Practice {
  readonly module: Module;
}

interface ExerciseOfModule {
  readonly exercise: Exercise;
  readonly module: Module;
}

/** The app takes 3 to 5 answers. A book with few words or phrases has no wrong ones for questions about them. */
const hasChoice = ({ solution }: Exercise): boolean =>
  solution.by !== 'choice' || (solution.ids.length > 2 && solution.ids.length < 6);

/** Everything to practise in one book. */
export class BookExercises {
  readonly modules: readonly ModuleOfBook[];
  readonly #byId: ReadonlyMap<string, ExerciseOfModule>;

  constructor(book: Book) {
    this.modules = modules.map((module) => {
      const practice = module.derive(book);
      const exercises = practice.exercises.filter(hasChoice);
      return { module, ...practice, exercises: withRightPlacesSpread(exercises, `${book.key} ${module.code}`) };
    });
    this.#byId = new Map(
      this.modules.flatMap(({ module, exercises }) => exercises.map((exercise) => [exercise.id, { exercise, module }])),
    );
  }

  find(id: string): ExerciseOfModule | undefined {
    return this.#byId.get(id);
  }

  get(id: string): ExerciseOfModule {
    const found = this.find(id);
    if (!found) throw notFound();
    return found;
  }

  /** Two exercises ask the same when these are the same: only what explains them may differ. */
  wordingOf(id: string): string | undefined {
    const exercise = this.find(id)?.exercise;
    // All others have their whole text in the solution.
    return exercise && JSON.stringify([exercise.solution, exercise.solution.by === 'choice' && exercise.shown('en')]);
  }

  recording(id: string): Recording {
    const found = this.modules.flatMap(({ recordings = [] }) => recordings).find((recording) => recording.id === id);
    if (!found) throw notFound();
    return { ...found, exerciseIds: found.exerciseIds.filter((exerciseId) => this.find(exerciseId)) };
  }

  /** The packages of the learning document. A kind that the book lacks is left out. */
  content(locale: Locale): Json {
    const of = (...codes: readonly ModuleCode[]): Json | undefined => {
      const chosen = this.modules.filter(({ module }) => codes.includes(module.code));
      const exercises = chosen.flatMap((practice) => practice.exercises.map((exercise) => exercise.shown(locale)));
      const [first] = chosen;
      return first && exercises.length > 0
        ? { title: first.module.title[locale], ...first.beside?.(locale), exercises }
        : undefined;
    };
    const { exercises: [typing] = [], ...typingPackage } = (of('ORIGINAL_TYPING') ?? {}) as {
      readonly exercises?: readonly Json[];
    };
    return {
      word_practice: {
        sections: { word_match: of('WORD_MATCH'), word_spelling: of('LETTER_SPELLING'), story_gap: of('STORY_GAP') },
      },
      word_cross: of('WORD_CROSS'),
      original_typing: typing && { ...typingPackage, exercise: typing },
      practice_sections: {
        phrase_practice: of('PHRASE_PRACTICE'),
        sentence_pattern_practice: of('SENTENCE_PRACTICE'),
        grammar_practice: of('GRAMMAR_PRACTICE'),
        reading_comprehension: of('READING_COMPREHENSION'),
        phonetic_assembly: of('PHONETIC_ASSEMBLY'),
        listening_practice: of('LISTENING_WORD_MEANING', 'LISTENING_SENTENCE_MEANING', 'LISTENING_SCENE_COMPREHENSION'),
      },
    };
  }
}

/** What an older service made of an edition can no longer be told. */
export const canAsk = (edition: Book): boolean => edition.exercisesVersion === exercisesVersion;

/** The exercises of each book, derived at the first request for them. */
export class Exercises {
  readonly #editions: Editions | undefined;
  readonly #books = new Map<Book, BookExercises>();

  constructor(editions?: Editions) {
    this.#editions = editions;
  }

  of(book: Book): BookExercises {
    const known = this.#books.get(book) ?? new BookExercises(book);
    this.#books.set(book, known);
    return known;
  }

  /** What a child has answered in a book, the newest last. It counts in each edition that asks the same. */
  attemptsIn(
    book: Book,
    user: User,
    among: Iterable<ExerciseAttempt> = exerciseAttemptsOf(user).values(),
  ): readonly ExerciseAttempt[] {
    const asks = ({ revisionId, exerciseId }: ExerciseAttempt): boolean => {
      if (revisionId === book.revisionId) return true;
      const edition = this.#editions?.find(book.key, revisionId);
      if (!edition || !canAsk(edition)) return false;
      return this.of(edition).wordingOf(exerciseId) === this.of(book).wordingOf(exerciseId);
    };
    return [...among]
      .filter((attempt) => attempt.bookKey === book.key && asks(attempt))
      .sort((one, other) => happenedAt(one) - happenedAt(other));
  }
}
