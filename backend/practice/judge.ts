/*
 * Checks an incoming answer against the solution of its exercise and then scores it. The `by` of
 * the solution decides both steps: readAnswer turns an unknown value into an answer of the right
 * shape, and judge hands it to the scoring for that kind. judge casts without looking again, so it
 * must get an answer that readAnswer took for the same solution. Nothing is kept between calls.
 */
import { anyObject, type Check, count, list, orNull, text, wrong } from '../server/checks';
import type { ChoiceSolution, OrderSolution, Solution, TypingSolution } from './exercise';
import { comparable } from './story-typing';

/** The name of an option, the names of pieces in their order, or typed sentences. */
export type Answer = string | readonly string[] | TypedAnswer;

interface TypedAnswer {
  readonly durationMs: number | null;
  readonly sentences: Readonly<Record<string, string>>;
}

export interface Verdict {
  readonly correct: boolean;
  readonly score: number;
  readonly maxScore: number;
  readonly correctAnswer?: string | readonly string[];
  readonly sentenceResults?: readonly { readonly sentenceId: string; readonly correct: boolean; readonly expected: string }[];
}

/** Refuses what can't be an answer to this exercise. */
export function readAnswer(solution: Solution, value: unknown): Answer {
  switch (solution.by) {
    case 'choice':
      return nameAmong(solution.ids)(value, 'answer');
    case 'order': {
      const { pieces, right } = solution;
      // The answer fills exactly the wanted places. When there are more pieces than places, some
      // stay unnamed: with 8 pieces and 3 places, 3 ids are sent.
      const size = { atLeast: right.length, atMost: right.length };
      const names = list(nameAmong(pieces.map(({ id }) => id)), size)(value, 'answer');
      return new Set(names).size === names.length ? names : wrong('answer', { zh: '不能重复', en: 'must name each piece once' });
    }
    case 'typing': {
      const { durationMs, sentences } = anyObject(value, 'answer');
      const typed = anyObject(sentences, 'answer.sentences');
      // The same number of keys plus a string under every expected id leaves no room for unknown
      // ids. An empty string passes here and is left to the scoring.
      const isWhole =
        Object.keys(typed).length === solution.sentences.length &&
        solution.sentences.every(({ id }) => typeof typed[id] === 'string');
      if (!isWhole) wrong('answer.sentences', { zh: '应包含每一句', en: 'must hold every sentence' });
      return { durationMs: orNull(count)(durationMs, 'answer.durationMs'), sentences: typed as Record<string, string> };
    }
  }
}

function nameAmong(names: readonly string[]): Check<string> {
  return (value, field) => {
    const name = text(value, field);
    return names.includes(name) ? name : wrong(field, { zh: '没有这个选项', en: 'must be one of the options' });
  };
}

export function judge(solution: Solution, answer: Answer): Verdict {
  switch (solution.by) {
    case 'choice':
      return judgeChoice(solution, answer as string);
    case 'order':
      return judgeOrder(solution, answer as readonly string[]);
    case 'typing':
      return judgeTyping(solution, answer as TypedAnswer);
  }
}

function judgeChoice({ right }: ChoiceSolution, answer: string): Verdict {
  const correct = answer === right;
  return { correct, score: Number(correct), maxScore: 1, correctAnswer: right };
}

/** What counts is what one reads: of two pieces with the same text, either will do. */
function judgeOrder({ pieces, right, eachCounts }: OrderSolution, answer: readonly string[]): Verdict {
  const textOf = new Map(pieces.map(({ id, text: own }) => [id, own]));
  const isRight = right.map((wanted, place) => textOf.get(answer[place] ?? '') === wanted);
  const correct = isRight.every(Boolean);

  // Pieces not in a right place, unnamed ones included: their indexOf is -1, which finds nothing
  // in isRight. Say the texts wanted are a, b, a, with p1 = a, p2 = a, p3 = b, and the answer is
  // p2, p1, p3. Only p2 is right, so p1 and p3 are free and correctAnswer becomes p2, p3, p1.
  const free = pieces.filter(({ id }) => !isRight[answer.indexOf(id)]);
  const correctAnswer = right.map((wanted, place) => {
    if (isRight[place]) return answer[place] ?? '';
    // Takes the piece out of `free`, so that two places wanting the same text get different ids.
    const [piece] = free.splice(
      free.findIndex((candidate) => candidate.text === wanted),
      1,
    );
    return piece?.id ?? '';
  });
  // The example above scores 1 of 3 when each place counts, else 0 of 1.
  return eachCounts
    ? { correct, score: isRight.filter(Boolean).length, maxScore: right.length, correctAnswer }
    : { correct, score: Number(correct), maxScore: 1, correctAnswer };
}

function judgeTyping({ sentences }: TypingSolution, answer: TypedAnswer): Verdict {
  const sentenceResults = sentences.map(({ id, text: expected }) => ({
    sentenceId: id,
    correct: comparable(answer.sentences[id] ?? '') === comparable(expected),
    expected,
  }));
  const score = sentenceResults.filter(({ correct }) => correct).length;
  return { correct: score === sentences.length, score, maxScore: sentences.length, sentenceResults };
}
