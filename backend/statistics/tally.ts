import { countedModules } from '../practice/counted-modules';
import { groupBy, type LearningRecord } from './records';

/** What each thing earns, in tenths of a point. An answer to an exercise earns a whole point at least. */
export const contributionRules = {
  ordinaryPracticePointTenths: 10,
  originalTypingPointTenths: 100,
  followAlongPointTenths: 100,
  audioTapPointTenths: 5,
  wordbookChangePointTenths: 10,
  wordLookupPointTenths: 5,
};

export const rate = (part: number, whole: number): number | null => (whole === 0 ? null : part / whole);

/** The sums of some records: of a day, a book, a kind of exercise. */
export class Tally {
  exerciseAttempts = 0;
  correctAttempts = 0;
  originalTypingAttempts = 0;
  wordAdditions = 0;
  wordRemovals = 0;
  wordLookups = 0;
  followAlongRounds = 0;
  readonly audioTaps = { word: 0, original: 0, example: 0, listening: 0 };
  readonly books = new Set<string>();
  /** Whether the first answer to each exercise was right. A new edition of a book brings new exercises. */
  readonly firstAnswers = new Map<string, boolean>();
  first = Number.POSITIVE_INFINITY;
  last = Number.NEGATIVE_INFINITY;
  #score = 0;
  #maxScore = 0;

  static of(records: Iterable<LearningRecord>): Tally {
    const tally = new Tally();
    for (const record of records) tally.#add(record);
    return tally;
  }

  get uniqueExercises(): number {
    return this.firstAnswers.size;
  }

  get accuracy(): number | null {
    return rate(this.correctAttempts, this.exerciseAttempts);
  }

  /** Where sentences count one by one, as in typing a story, this says more than the accuracy. */
  get scoreRate(): number | null {
    return rate(this.#score, this.#maxScore);
  }

  /** The answers to exercises, as apps read them of a book or of a kind of exercise. */
  get answers() {
    return {
      exerciseAttempts: this.exerciseAttempts,
      uniqueExercisesAttempted: this.uniqueExercises,
      correctAttempts: this.correctAttempts,
      accuracy: this.accuracy,
      scoreRate: this.scoreRate,
    };
  }

  get wordbookChanges(): number {
    return this.wordAdditions + this.wordRemovals;
  }

  get contributionPoints(): number {
    const { word, original, example, listening } = this.audioTaps;
    const rules = contributionRules;
    const tenths =
      (this.exerciseAttempts - this.originalTypingAttempts) * rules.ordinaryPracticePointTenths +
      this.originalTypingAttempts * rules.originalTypingPointTenths +
      this.followAlongRounds * rules.followAlongPointTenths +
      (word + original + example + listening) * rules.audioTapPointTenths +
      this.wordbookChanges * rules.wordbookChangePointTenths +
      this.wordLookups * rules.wordLookupPointTenths;
    return tenths / 10;
  }

  /** Looking at a book alone earns nothing and makes no day active. */
  get active(): boolean {
    return this.contributionPoints > 0;
  }

  #add(record: LearningRecord): void {
    if (record.bookKey !== null) this.books.add(record.bookKey);
    this.first = Math.min(this.first, record.at);
    this.last = Math.max(this.last, record.at);
    switch (record.kind) {
      case 'attempt': {
        const { bookKey, revisionId, exerciseId, moduleCode, correct, score, maxScore } = record.event;
        const exercise = `${bookKey} ${revisionId} ${exerciseId}`;
        if (!this.firstAnswers.has(exercise)) this.firstAnswers.set(exercise, correct);
        this.exerciseAttempts += 1;
        if (correct) this.correctAttempts += 1;
        if (moduleCode === 'ORIGINAL_TYPING') this.originalTypingAttempts += 1;
        this.#score += score;
        this.#maxScore += maxScore;
        break;
      }
      case 'sound':
        this.audioTaps[record.event.kind.toLowerCase() as keyof typeof this.audioTaps] += 1;
        break;
      case 'word':
        if (record.event.inWordbook) this.wordAdditions += 1;
        else this.wordRemovals += 1;
        break;
      case 'look-up':
        this.wordLookups += 1;
        break;
      case 'round':
        this.followAlongRounds += 1;
        break;
      case 'reading':
        break;
    }
  }
}

export interface ModuleTally {
  readonly code: string;
  readonly title: string;
  readonly tally: Tally;
  readonly attempts: readonly LearningRecord[];
}

/** What was practised of each kind of exercise. */
export function tallyByModule(records: readonly LearningRecord[]): readonly ModuleTally[] {
  const byModule = groupBy(records, (record) => (record.kind === 'attempt' ? record.event.moduleCode : undefined));
  return countedModules.map(({ code, title }) => {
    const attempts = byModule.get(code) ?? [];
    return { code, title: title['zh-Hans'], tally: Tally.of(attempts), attempts };
  });
}
