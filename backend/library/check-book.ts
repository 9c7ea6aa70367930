import type { BookSource, ExampleSource } from './book-source';
import { checkPractice } from './check-practice';
import { textCheck, type TextCheck } from './check-text';
import { placeOfWords } from './place-of-words';

/** What a child of each level can take in at once: sentences a page, words a sentence. */
const limits = {
  BEGINNER: { sentences: 2, words: 10 },
  INTERMEDIATE: { sentences: 4, words: 16 },
  ADVANCED: { sentences: 6, words: 24 },
} as const;

const word = /^[A-Za-z]+(?:['-][A-Za-z]+)*$/;

/** Finds everything that would make a book's pages, recordings or study items wrong; empty for a sound book. */
export function checkBook(key: string, book: BookSource): readonly string[] {
  const check = textCheck(key);
  check.english('title', book.title);
  check.explain('subtitle', book.subtitle);
  check.explain('description', book.description);
  checkStudyItems(book, checkPages(book, check), check);
  checkPractice(book, limits[book.level].words, check);
  check.japanese();
  return check.faults;
}

/** Gives the sentences of the story. */
function checkPages({ level, pages }: BookSource, { say, english, explain }: TextCheck): readonly string[] {
  const limit = limits[level];
  const story: string[] = [];
  pages.forEach(({ sentences }, pageIndex) => {
    const page = `page ${pageIndex + 1}`;
    if (sentences.length > limit.sentences)
      say(page, `${sentences.length} sentences, a ${level} page has at most ${limit.sentences}`);
    sentences.forEach((sentence, sentenceIndex) => {
      const place = `${page}, sentence ${sentenceIndex + 1}`;
      explain(place, sentence.explained, sentence.text);
      if (!english(place, sentence.text)) return;
      story.push(sentence.text);
      const count = sentence.text.split(/\s+/).length;
      if (count > limit.words) say(place, `${count} words, a ${level} sentence has at most ${limit.words}: "${sentence.text}"`);

      const hints = sentence.hints ?? [];
      if (hints.length > 3) say(place, `${hints.length} hints, three is the most`);
      let from = 0;
      for (const { words, gloss } of hints) {
        const hint = `${place}, hint "${words}"`;
        const at = placeOfWords(sentence.text, words, from);
        if (at >= 0) from = at + words.length;
        else if (placeOfWords(sentence.text, words) >= 0)
          say(hint, 'overlaps the hint before it or stands before it: keep the order of the sentence');
        else say(hint, `does not stand in "${sentence.text}"`);
        const parts = words.split(' ');
        if (parts.length > 5 || !parts.every((part) => word.test(part)))
          say(hint, 'has to be one word, or 2 to 5 words with nothing but spaces between them');
        explain(hint, gloss, words);
        if (gloss['zh-Hans'].length > 12) say(hint, `the Chinese gloss is longer than 12 characters: "${gloss['zh-Hans']}"`);
      }
    });
  });
  return story;
}

function checkStudyItems(book: BookSource, story: readonly string[], { say, english, explain }: TextCheck): void {
  for (const part of ['words', 'phrases', 'patterns', 'grammar'] as const)
    if (book[part].length === 0) say(part, 'there are none');
  const study = (place: string, inStory: string | undefined, example: ExampleSource, headword?: string): void => {
    if (inStory === undefined) say(place, 'needs `inStory`');
    else if (!story.some((sentence) => placeOfWords(sentence, inStory) >= 0))
      say(place, `"${inStory}" stands in no sentence of the story`);
    explain(`${place}, example`, example.explained, example.text);
    if (!english(`${place}, example`, example.text)) return;
    const shown = example.highlight ?? headword;
    if (shown === undefined || placeOfWords(example.text, shown) < 0) {
      say(
        `${place}, example`,
        `"${shown ?? ''}" does not stand in "${example.text}": name the part to emphasize as \`highlight\``,
      );
    }
    if (story.includes(example.text))
      say(`${place}, example`, 'is a sentence of the story: a child should meet the words somewhere new');
  };
  for (const item of book.words) {
    const place = `word "${item.word}"`;
    if (!word.test(item.word)) say(place, 'has to be one word');
    if (!/^\/[^/]+\/$/.test(item.phonetic)) say(place, `the phonetics stand between slashes: "${item.phonetic}"`);
    explain(place, item.meaning, item.word);
    if (item.formRelation) explain(`${place}, form`, item.formRelation);
    if (item.american?.note) explain(`${place}, American note`, item.american.note);
    study(place, item.inStory ?? item.word, item.example, item.word);
  }
  for (const item of book.phrases) {
    const place = `phrase "${item.phrase}"`;
    english(place, item.phrase);
    explain(place, item.meaning, item.phrase);
    if (item.rule) explain(`${place}, rule`, item.rule);
    study(place, item.inStory ?? item.phrase, item.example, item.phrase);
  }
  for (const item of book.patterns) {
    const place = `pattern "${item.pattern}"`;
    english(place, item.pattern);
    explain(`${place}, title`, item.title);
    explain(place, item.meaning);
    explain(`${place}, use`, item.use);
    study(place, item.inStory, item.example);
  }
  for (const item of book.grammar) {
    const place = `grammar "${item.title.en}"`;
    explain(`${place}, title`, item.title);
    english(`${place}, form`, item.form);
    explain(place, item.meaning);
    explain(`${place}, rule`, item.rule);
    study(place, item.inStory, item.example);
  }
  for (const [kind, heads] of Object.entries({
    word: book.words.map((item) => item.word),
    phrase: book.phrases.map((item) => item.phrase),
  })) {
    const twice = heads.find((head, index) => heads.indexOf(head) !== index);
    if (twice !== undefined) say(`${kind} "${twice}"`, 'is there twice');
  }
}
