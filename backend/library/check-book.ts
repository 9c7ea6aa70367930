import type { BookSource, ExampleSource, Explained } from './book-source.ts';
import { checkPractice } from './check-practice';

/** What a child of each level can take in at once: sentences a page, words a sentence. */
const limits = {
  BEGINNER: { sentences: 2, words: 10 },
  INTERMEDIATE: { sentences: 4, words: 16 },
  ADVANCED: { sentences: 6, words: 24 },
} as const;

const chinese = /\p{Script=Han}/u;
const word = /^[A-Za-z]+(?:['-][A-Za-z]+)*$/;

/**
 * Where `words` stands in `text` as whole words, from `from` on; -1 when it does not.
 * "ate" stands in "I ate it", not in "a plate".
 */
export function placeOfWords(text: string, words: string, from = 0): number {
  if (words === '') return -1;
  const letter = /[A-Za-z]/;
  for (let at = text.indexOf(words, from); at >= 0; at = text.indexOf(words, at + 1)) {
    const end = at + words.length;
    const startsInside = letter.test(words.charAt(0)) && letter.test(text.charAt(at - 1));
    const endsInside = letter.test(words.charAt(words.length - 1)) && letter.test(text.charAt(end));
    if (!startsInside && !endsInside) return at;
  }
  return -1;
}

/** Finds everything that would make a book's pages, recordings or study items wrong; empty for a sound book. */
export function checkBook(key: string, book: BookSource): string[] {
  const faults: string[] = [];
  const say = (place: string, fault: string): void => {
    faults.push(`${key}, ${place}: ${fault}`);
  };

  const explained: { readonly place: string; readonly texts: Explained }[] = [];
  const explain = (place: string, texts: Explained | undefined, sentence?: string): void => {
    if (texts === undefined) return say(place, 'the explanation is missing');
    explained.push({ place, texts });
    if (!chinese.test(texts['zh-Hans'] ?? '')) say(place, `the Chinese text holds no Chinese: "${texts['zh-Hans'] ?? ''}"`);
    if (!texts.en?.trim()) say(place, 'the English text is empty');
    else if (chinese.test(texts.en)) say(place, `the English text holds Chinese: "${texts.en}"`);
    else if (sentence !== undefined && bare(texts.en) === bare(sentence))
      say(place, 'the English text only repeats the sentence');
    if (texts.ja?.trim() === '') say(place, 'the Japanese text is empty');
    else if (chinese.test(texts.ja ?? '')) say(place, `children read kana, not kanji: "${texts.ja}"`);
  };
  const english = (place: string, text: string | undefined): text is string => {
    if (!text?.trim()) say(place, 'the text is empty');
    else if (text !== text.trim() || /\s{2}|[\n\t]/.test(text)) say(place, `spaces too many: "${text}"`);
    else if (chinese.test(text)) say(place, `Chinese in an English text: "${text}"`);
    else if (/[A-Za-z]’[A-Za-z]/.test(text)) say(place, `write the apostrophe inside a word as ', not ’: "${text}"`);
    else return true;
    return false;
  };

  if (!(book.level in limits)) return [`${key}: the level "${book.level}" is none of ${Object.keys(limits).join(', ')}`];
  english('title', book.title);
  if (!Number.isInteger(book.revision) || book.revision < 1) say('revision', 'has to be 1 or more');
  explain('subtitle', book.subtitle);
  explain('description', book.description);

  const limit = limits[book.level];
  const story: string[] = [];
  if (book.pages.length === 0) say('pages', 'there are none');
  book.pages.forEach(({ sentences }, pageIndex) => {
    const page = `page ${pageIndex + 1}`;
    if (sentences.length === 0) say(page, 'has no sentence');
    if (sentences.length > limit.sentences)
      say(page, `${sentences.length} sentences, a ${book.level} page has at most ${limit.sentences}`);
    sentences.forEach((sentence, sentenceIndex) => {
      const place = `${page}, sentence ${sentenceIndex + 1}`;
      explain(place, sentence.explained, sentence.text);
      if (!english(place, sentence.text)) return;
      story.push(sentence.text);
      const count = sentence.text.split(/\s+/).length;
      if (count > limit.words)
        say(place, `${count} words, a ${book.level} sentence has at most ${limit.words}: "${sentence.text}"`);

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
        if ((gloss?.['zh-Hans'] ?? '').length > 12)
          say(hint, `the Chinese gloss is longer than 12 characters: "${gloss['zh-Hans']}"`);
      }
    });
  });

  const study = (place: string, inStory: string | undefined, example: ExampleSource | undefined, headword?: string): void => {
    if (inStory === undefined) say(place, 'needs `inStory`');
    else if (!story.some((sentence) => placeOfWords(sentence, inStory) >= 0))
      say(place, `"${inStory}" stands in no sentence of the story`);
    if (example === undefined) return say(place, 'needs an example');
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
    if (!word.test(item.word ?? '')) say(place, 'has to be one word');
    if (!/^\/[^/]+\/$/.test(item.phonetic ?? '')) say(place, `the phonetics stand between slashes: "${item.phonetic}"`);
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
    const place = `grammar "${item.title?.en ?? ''}"`;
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

  const taught = [
    ...book.words.map(({ word, inStory }) => [word, inStory]),
    ...book.phrases.map(({ phrase, inStory }) => [phrase, inStory]),
  ];
  checkPractice(book, {
    say,
    english,
    explain,
    teaches: (text) =>
      taught.flat().some((words) => words !== undefined && placeOfWords(text.toLowerCase(), words.toLowerCase()) >= 0),
    wordsAtMost: limit.words,
  });

  const without = explained.filter(({ texts }) => texts.ja === undefined);
  if (without.length < explained.length)
    for (const { place } of without) say(place, 'the Japanese text is missing, though the rest of the book has it');
  return faults;
}

function bare(text: string): string {
  return text
    .toLowerCase()
    .replaceAll(/[^a-z0-9 ]/g, '')
    .trim();
}
