import type { BookSource, GrammarSource, QuestionSource } from './book-source';
import type { TextCheck } from './check-text';
import { placeOfWords } from './place-of-words';

/** Finds everything that would spoil the exercises that an author writes. */
export function checkPractice(book: BookSource, wordsAtMost: number, check: TextCheck): void {
  checkStoryQuestions(book, check);
  checkScenes(book, wordsAtMost, check);
  for (const item of book.grammar) checkMistakes(item, check);
  for (const { word, meaning } of book.words) {
    const head = word.toLowerCase();
    const shared = meaning.en
      .toLowerCase()
      .match(/[a-z]+/g)
      ?.find((each) => each.includes(head) || (each.length > 3 && head.includes(each)));
    if (shared !== undefined)
      check.say(
        `word "${word}"`,
        `its English meaning holds "${shared}": a child could match or copy that without knowing the word`,
      );
  }
}

function checkStoryQuestions({ level, pages, questions }: BookSource, { say, ...check }: TextCheck): void {
  const due = level === 'ADVANCED' ? 8 : 4;
  if (questions.length !== due) say('questions', `there are ${questions.length}, a book of level ${level} has ${due}`);
  const half = due === 8 ? Math.ceil(pages.length / 2) : pages.length;
  questions.forEach((question, index) => {
    const place = `question ${index + 1}`;
    checkQuestion(place, question, 3, { say, ...check });
    const [from, to] = index < 4 ? [0, half] : [half, pages.length];
    const passage = pages.slice(from, to).flatMap(({ sentences }) => sentences.map(({ text }) => text));
    if (question.evidence.length === 0) say(place, 'needs the sentences that prove its answer as `evidence`');
    for (const sentence of question.evidence) {
      if (!passage.includes(sentence)) say(place, `no sentence of the pages ${from + 1} to ${to} is exactly "${sentence}"`);
    }
  });
  checkLengths('questions', questions, say);
}

function checkScenes({ words, phrases, scenes }: BookSource, wordsAtMost: number, { say, ...check }: TextCheck): void {
  const taught = [
    ...words.map(({ word, inStory }) => [word, inStory]),
    ...phrases.map(({ phrase, inStory }) => [phrase, inStory]),
  ];
  const teaches = (text: string): boolean =>
    taught.flat().some((head) => head !== undefined && placeOfWords(text.toLowerCase(), head.toLowerCase()) >= 0);
  if (scenes.length < 2 || scenes.length > 3) say('scenes', `there are ${scenes.length}, a book has two or three`);
  scenes.forEach(({ lines, questions }, index) => {
    const scene = `scene ${index + 1}`;
    if (lines.length < 2 || lines.length > 8) say(scene, `${lines.length} lines, a scene has two to eight`);
    if (!(['a', 'b'] as const).every((voice) => lines.some(({ speaker }) => speaker === voice)))
      say(scene, 'needs both speakers, `a` and `b`');
    if (!lines.some(({ text }) => teaches(text))) say(scene, 'uses no word and no phrase that the book teaches');
    lines.forEach(({ speaker, text, explained }, at) => {
      const place = `${scene}, line ${at + 1}`;
      if (!['narrator', 'a', 'b'].includes(speaker)) say(place, `the speaker "${speaker}" is none of narrator, a, b`);
      check.explain(place, explained, text);
      if (!check.english(place, text)) return;
      const tooLong = text.split(/(?<=[.!?…][”"]?)\s+/).find((sentence) => sentence.split(' ').length > wordsAtMost);
      if (tooLong !== undefined) say(place, `more than ${wordsAtMost} words in one sentence: "${tooLong}"`);
    });
    if (questions.length < 1 || questions.length > 3) say(scene, `${questions.length} questions, a scene has one to three`);
    questions.forEach((question, at) => checkQuestion(`${scene}, question ${at + 1}`, question, 2, { say, ...check }));
  });
  checkLengths(
    'scenes',
    scenes.flatMap(({ questions }) => questions),
    say,
  );
}

function checkQuestion(
  place: string,
  { question, explained, answer, wrong, because }: QuestionSource,
  wrongAtLeast: number,
  { say, english, explain }: TextCheck,
): void {
  if (english(place, question) && !question.endsWith('?')) say(place, `a question ends with "?": "${question}"`);
  explain(place, explained, question);
  explain(`${place}, because`, because);
  if (wrong.length < wrongAtLeast || wrong.length > 3)
    say(place, `${wrong.length} wrong answers instead of ${wrongAtLeast < 3 ? `${wrongAtLeast} or 3` : 3}`);
  const answers = [answer, ...wrong];
  for (const text of answers) english(`${place}, answer "${text}"`, text);
  checkDifferent(place, answers, say);
}

/** Children learn fast that the longest answer is the right one, or the shortest. */
function checkLengths(place: string, questions: readonly QuestionSource[], say: TextCheck['say']): void {
  const check = (most: string, standsOut: (right: number, wrong: number) => boolean): void => {
    const telling = questions.filter(({ answer, wrong }) => wrong.every((text) => standsOut(answer.length, text.length)));
    if (questions.length > 2 && telling.length > questions.length / 2)
      say(place, `in ${telling.length} of ${questions.length} the right answer is the ${most}: that gives it away`);
  };
  check('longest', (right, wrong) => right > wrong);
  check('shortest', (right, wrong) => right < wrong);
}

function checkMistakes({ title, example, mistakes }: GrammarSource, { say, english }: TextCheck): void {
  const place = `grammar "${title.en}", mistakes`;
  if (mistakes.length < 2 || mistakes.length > 3) say(place, `${mistakes.length} instead of two or three`);
  for (const text of mistakes) english(place, text);
  checkDifferent(place, [example.highlight ?? '', ...mistakes], say);
}

function checkDifferent(place: string, answers: readonly string[], say: TextCheck['say']): void {
  const bare = answers.map((text) =>
    text
      .toLowerCase()
      .replaceAll(/[.!?“”"]/g, '')
      .trim(),
  );
  const twice = answers.find((_, index) => bare.indexOf(bare[index] ?? '') !== index);
  if (twice !== undefined) say(place, `"${twice}" is there twice`);
}
