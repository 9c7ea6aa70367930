import type { Explained } from '../library/book-source';
import type { Book, Locale } from '../library/library';
import { mixed, mixedUp } from './mixing';

export type Json = Readonly<Record<string, unknown>>;

/** English for all users, or a text in the language of explanations. */
export type Wording = string | Explained;

export function inLanguage(wording: Wording, locale: Locale): string {
  return typeof wording === 'string' ? wording : (wording[locale] ?? wording.en);
}

/** A text with its `{gaps}` filled, in each language. */
export function filled(text: Required<Explained>, gaps: Readonly<Record<string, Wording>>): Explained {
  const inOne = (locale: Locale): string =>
    text[locale].replaceAll(/\{(\w+)\}/g, (_, gap: string) => inLanguage(gaps[gap] ?? '', locale));
  return { 'zh-Hans': inOne('zh-Hans'), en: inOne('en'), ja: inOne('ja') };
}

export interface Exercise {
  readonly id: string;
  readonly solution: Solution;
  /** Stands beside the verdict: a child who was wrong reads why. */
  readonly explanation: Wording;
  /** What the app gets before an answer. Nothing in it may tell the solution: no name, no order. */
  readonly shown: (locale: Locale) => Json;
  /** The same choice with its right answer at the place of this name. */
  readonly withRightAt?: (name: string) => Exercise;
}

/** There are three ways to answer. */
export type Solution = ChoiceSolution | OrderSolution | TypingSolution;

export interface ChoiceSolution {
  readonly by: 'choice';
  readonly ids: readonly string[];
  readonly right: string;
}

export interface OrderSolution {
  readonly by: 'order';
  readonly pieces: readonly Piece[];
  /** The texts of the pieces in their right order. Pieces may be left over, and two may hold the same text. */
  readonly right: readonly string[];
  /** Whether each place earns a point, instead of one for the whole. */
  readonly eachCounts: boolean;
}

export interface TypingSolution {
  readonly by: 'typing';
  readonly sentences: readonly { readonly id: string; readonly text: string }[];
}

export interface Piece {
  readonly id: string;
  readonly text: string;
}

interface Asked {
  readonly id: string;
  readonly type: string;
  readonly instruction: Wording;
  readonly prompt?: Wording;
  readonly explanation: Wording;
  readonly more?: (locale: Locale) => Json;
}

/** Children see these names. */
const nameOf = (index: number): string => String.fromCodePoint(65 + index);

export function choice(
  book: Book,
  { right, wrong, ...asked }: Asked & { readonly right: Wording; readonly wrong: readonly Wording[] },
): Exercise {
  const others = mixed(wrong, `${book.key} ${asked.id}`);
  const names = [right, ...wrong].map((_, index) => nameOf(index));
  const withRightAt = (name: string): Exercise => {
    const texts = others.toSpliced(names.indexOf(name), 0, right);
    const options = texts.map((text, index) => ({ id: nameOf(index), text }));
    return {
      id: asked.id,
      solution: { by: 'choice', ids: names, right: name },
      explanation: asked.explanation,
      shown: (locale) => ({
        ...askedIn(asked, locale),
        options: options.map(({ id, text }) => ({ id, text: inLanguage(text, locale) })),
      }),
      withRightAt,
    };
  };
  return withRightAt(nameOf(0));
}

export function order(
  book: Book,
  {
    right,
    extra = [],
    given = [],
    as = 'options',
    eachCounts = false,
    ...asked
  }: Asked & {
    readonly right: readonly string[];
    /** Further pieces that belong nowhere. */
    readonly extra?: readonly string[];
    /** Places that are filled already. */
    readonly given?: readonly number[];
    readonly as?: 'options' | 'tiles';
    readonly eachCounts?: boolean;
  },
): Exercise & { readonly solution: OrderSolution } {
  const wanted = right.filter((_, place) => !given.includes(place));
  const texts = mixedUp([...right, ...extra], `${book.key} ${asked.id}`, (pieces) => {
    const left = given.map((place) => right[place] ?? '');
    const offered = pieces.filter((text) => !extra.includes(text) && !takeFrom(left, text));
    return pieces.join(' ') === right.join(' ') || (new Set(wanted).size > 1 && offered.join(' ') === wanted.join(' '));
  });
  const pieces = texts.map((text, index) => ({ id: nameOf(index), text }));
  return {
    id: asked.id,
    solution: { by: 'order', pieces, right, eachCounts },
    explanation: asked.explanation,
    shown: (locale) => ({ ...askedIn(asked, locale), [as]: pieces }),
  };
}

function takeFrom(texts: string[], text: string): boolean {
  const at = texts.indexOf(text);
  if (at >= 0) texts.splice(at, 1);
  return at >= 0;
}

function askedIn({ id, type, instruction, prompt, more }: Asked, locale: Locale): Json {
  return {
    exercise_id: id,
    type,
    instruction: inLanguage(instruction, locale),
    ...(prompt === undefined ? {} : { prompt: inLanguage(prompt, locale) }),
    ...more?.(locale),
  };
}

/**
 * Wrong answers for one item, taken from the others: those `like` it first, and none that reads the same
 * in any language, so that only one answer is right.
 */
export function othersThan<T>(
  own: T,
  all: readonly T[],
  count: number,
  {
    seed,
    textOf,
    like = () => false,
  }: { readonly seed: string; readonly textOf: (item: T) => Wording; readonly like?: (item: T) => boolean },
): T[] {
  const readings = (item: T): string[] => {
    const text = textOf(item);
    return (typeof text === 'string' ? [text] : Object.values(text)).map((reading) => reading.toLowerCase());
  };
  const taken = new Set(readings(own));
  const candidates = mixed(
    all.filter((item) => item !== own),
    seed,
  );
  const chosen: T[] = [];
  for (const item of [...candidates.filter(like), ...candidates.filter((candidate) => !like(candidate))]) {
    if (chosen.length === count) break;
    if (readings(item).some((reading) => taken.has(reading))) continue;
    for (const reading of readings(item)) taken.add(reading);
    chosen.push(item);
  }
  return chosen;
}
