import { type Dictionary, plainly } from './dictionary';
import type { Entry, Meaning } from './entry';
import { meantHere, termsOf } from './meant-here';
import type { PartOfSpeech } from './part-of-speech';

export interface Found {
  readonly entries: readonly Entry[];
  readonly direction: 'en' | 'zh-en' | 'ja-en';
  /** Nothing explains the whole of what was asked for: these are the words in it. */
  readonly inParts?: boolean;
}

type Language = 'zh-Hans' | 'ja';

const atMost = 20;
const chineseOrJapanese = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** "T恤" is a word, "猫 cat" is none. */
export const isMixed = (query: string): boolean => chineseOrJapanese.test(query) && /[a-z]/i.test(query);

const japanese = /[\p{Script=Hiragana}\p{Script=Katakana}]/u;

/**
 * English finds the word itself and those of which it is a form. Chinese and Japanese find what means it. Several words that no
 * entry explains together, such as "apple juice", find each of them.
 */
export function search(dictionary: Dictionary, query: string, locale: keyof Meaning): Found {
  if (!chineseOrJapanese.test(query)) {
    const whole = findWritten(dictionary, query);
    const parts = wordsIn(dictionary, query);
    return { entries: [...new Set([...whole, ...parts])].slice(0, atMost), direction: 'en', inParts: whole.length === 0 };
  }
  const usual: Language = locale === 'ja' || japanese.test(query) ? 'ja' : 'zh-Hans';
  // Kanji alone may be either language, whatever the explanations are in.
  const languages: readonly Language[] = japanese.test(query) ? [usual] : [usual, usual === 'ja' ? 'zh-Hans' : 'ja'];
  for (const find of [byMeaning, byMeaningsIn]) {
    for (const language of languages) {
      const entries = find(dictionary, query, language);
      if (entries.length > 0) return { entries, direction: directionOf[language], inParts: find === byMeaningsIn };
    }
  }
  return { entries: [], direction: directionOf[usual] };
}

const directionOf = { ja: 'ja-en', 'zh-Hans': 'zh-en' } as const;

const littleWords = new Set<PartOfSpeech>(['article', 'conjunction', 'particle', 'preposition', 'pronoun']);

/** Without "the", "to" and "is", if anything else is left. */
function withoutLittleWords(entries: readonly Entry[]): readonly Entry[] {
  const others = entries.filter(
    ({ word, senses }) => word.includes(' ') || (word !== 'be' && senses[0] && !littleWords.has(senses[0].partOfSpeech)),
  );
  return others.length > 0 ? others : entries;
}

/** The words and phrases in several words, each as it is meant there: "saw" in "I saw a whale" cuts no wood. */
function wordsIn(dictionary: Dictionary, query: string): readonly Entry[] {
  const words = Array.from(query.matchAll(/[A-Za-z]+(?:['’][A-Za-z]+)*/g));
  if (words.length < 2) return [];
  const found = words.flatMap(({ 0: word, index }) => {
    const meant = meantHere(dictionary, word, { sentence: query, start: index, translations: [], glosses: [] });
    return meant ? [meant.entry] : findWritten(dictionary, word);
  });
  return withoutLittleWords([...new Set(found)]);
}

/** As people write: with a full stop, "ice-cream" for "ice cream", "a dog", "to eat". Then what sounds the same. */
function findWritten(dictionary: Dictionary, query: string): readonly Entry[] {
  const typed = query.replaceAll(/[^\p{Letter}\p{Mark}'’-]+/gu, ' ').trim();
  const ways = [typed, typed.replaceAll('-', ' '), typed.replace(/^(an?|the|to) /i, '')];
  for (const way of ways) {
    const found = findWords(dictionary, way);
    if (found.length > 0) return found;
  }
  // "Santa" is only in "Santa Claus".
  const phrases = typed.includes(' ') ? [] : dictionary.phrasesWith(typed);
  if (phrases.length > 0) return phrases;
  // No word that is only near: "trash" isn't explained by "crash".
  const sound = heard(plainly(typed));
  if (sound.length < 3) return [];
  return dictionary.entries.filter(({ word, forms }) => [plainly(word), ...forms.keys()].some((way) => heard(way) === sound));
}

/** Also phrases in any form: "woke up" finds "wake up". */
function findWords(dictionary: Dictionary, query: string): readonly Entry[] {
  const words = plainly(query).split(' ');
  if (words.length === 1) return dictionary.find(query);
  return dictionary.phrasesWith(words[0] ?? '').filter((phrase) => {
    const parts = plainly(phrase.word).split(' ');
    return (
      parts.length === words.length &&
      parts.every(
        (part, index) =>
          part === words[index] || dictionary.find(words[index] ?? '').some((entry) => plainly(entry.word) === part),
      )
    );
  });
}

const otherNamesOf = (dictionary: Dictionary, entry: Entry, language: Language): readonly string[] => [
  ...(language === 'ja' ? dictionary.kanjiOf(entry) : []),
  ...dictionary.alsoCalled(entry),
];

/**
 * Exact meanings first, then what begins so, then any place. Among equals, the usual sense of a word comes first, and what
 * is named first in it.
 */
function byMeaning(dictionary: Dictionary, query: string, language: Language): readonly Entry[] {
  const wanted = dictionary.comparable(query);
  const rankOf = (term: string): number => {
    // Adjectives are explained with 的: "大的" is what 大 asks for.
    if (term === wanted || term === `${wanted}的`) return 0;
    if (term.startsWith(wanted)) return 1;
    return term.includes(wanted) ? 2 : Number.POSITIVE_INFINITY;
  };
  const ranked = dictionary.entries.flatMap((entry) => {
    const otherNames = otherNamesOf(dictionary, entry, language);
    const ranks = entry.senses.map(({ meaning }, index) => {
      const terms = [...termsOf(meaning[language]), ...(index === 0 ? otherNames : [])].map((term) =>
        dictionary.comparable(term),
      );
      const isInside = dictionary.comparable(meaning[language]).includes(wanted);
      const rank = Math.min(...terms.map((term, place) => rankOf(term) + place / 100), isInside ? 2 : Number.POSITIVE_INFINITY);
      return rank + index / 10;
    });
    const rank = Math.min(...ranks);
    return rank < Number.POSITIVE_INFINITY ? [{ entry, rank }] : [];
  });
  const textOf = (entry: Entry): string =>
    [...entry.senses.map(({ meaning }) => meaning[language]), ...otherNamesOf(dictionary, entry, language)].join(' ');
  // ねころぶ only sounds like ねこ: what is written with the same kanji, such as 子猫, comes before it.
  const kanji = ranked.flatMap(({ entry, rank }) => (rank < 1 && textOf(entry).match(/\p{Script=Han}+/gu)) || []);
  const soundsAlike = (entry: Entry): boolean => language === 'ja' && !kanji.some((signs) => textOf(entry).includes(signs));
  // Names are explained by the word "name", American words by British ones.
  const isSecond = ({ word, senses }: Entry): number =>
    Number(/^[A-Z][a-z]/.test(word) || senses[0]?.meaning.en.includes('America'));
  return ranked
    .map(({ entry, rank }) => ({ entry, rank: rank >= 1 && soundsAlike(entry) ? rank + atMost : rank }))
    .sort((a, b) => a.rank - b.rank || isSecond(a.entry) - isSecond(b.entry) || a.entry.word.length - b.entry.word.length)
    .slice(0, atMost)
    .map(({ entry }) => entry);
}

const han = /\p{Script=Han}/u;
const betweenWords = /[的了のにをへがはとで]/;

/**
 * "苹果汁" is made of 苹果 and 果汁. Nothing is found if a part stays over, as in 太阳系. Single signs mostly belong to another
 * word, as 火 does in 火药, unless they are like 大狗: how a thing is, and what it is.
 */
function byMeaningsIn(dictionary: Dictionary, query: string, language: Language): readonly Entry[] {
  const text = dictionary.comparable(query);
  const names = new Set(
    dictionary.entries.flatMap((entry) =>
      [...entry.senses.flatMap(({ meaning }) => termsOf(meaning[language])), ...otherNamesOf(dictionary, entry, language)]
        // In Chinese 面 is a side, but stands for noodles in most words.
        .filter((name, place) => name.length > 1 || place === 0 || language === 'ja')
        .map((name) => dictionary.comparable(name))
        .flatMap((name) => [name, name.replace(/(?<=.)色?的$/, '')]),
    ),
  );
  const longestAt = (from: number, shortest: number): string | undefined => {
    for (let to = text.length; to >= from + shortest; to--) if (names.has(text.slice(from, to))) return text.slice(from, to);
    return undefined;
  };
  const parts: string[] = [];
  for (let at = 0; at < text.length;) {
    const shared = han.test(text.charAt(at - 1)) ? longestAt(at - 1, 2) : undefined;
    const part = shared ?? longestAt(at, han.test(text.charAt(at)) ? 1 : 2);
    if (part !== undefined) parts.push(part);
    else if (!betweenWords.test(text.charAt(at))) return [];
    at += (part ?? ' ').length - (shared === undefined ? 0 : 1);
  }
  const found = parts.slice(0, atMost).flatMap((part) => byMeaning(dictionary, part, language)[0] ?? []);
  const kinds = found.map(({ senses }) => senses[0]?.partOfSpeech);
  if (parts.every((part) => part.length === 1) && kinds.join(' ') !== 'adjective noun') return [];
  // 系 is to tie, but a verb stands before what is tied.
  if (parts.at(-1)?.length === 1 && kinds.at(-1) === 'verb') return [];
  return withoutLittleWords([...new Set(found)]);
}

const suggestionsAtMost = 10;

/** What a user who typed this may be looking for: English by its beginning, also of other forms, and nearly right spelling. */
export function suggest(dictionary: Dictionary, query: string, locale: keyof Meaning): readonly Entry[] {
  if (chineseOrJapanese.test(query)) return search(dictionary, query, locale).entries.slice(0, suggestionsAtMost);
  const typed = plainly(query);
  const ranked = dictionary.entries.flatMap((entry) => {
    const key = plainly(entry.word);
    const rank = [
      key === typed,
      entry.forms.has(typed),
      key.startsWith(typed),
      [...entry.forms.keys()].some((form) => form.startsWith(typed)),
    ].indexOf(true);
    return rank < 0 ? [] : [{ entry, key, rank }];
  });
  const found = ranked.sort((a, b) => a.rank - b.rank || a.key.length - b.key.length || (a.key < b.key ? -1 : 1));
  const isFirst = ({ entry }: (typeof found)[0], index: number): boolean =>
    found.findIndex((other) => other.entry.word === entry.word) === index;
  const entries = found
    .filter(isFirst)
    .slice(0, suggestionsAtMost)
    .map(({ entry }) => entry);
  if (entries.length > 0 || typed.length < 4) return entries;
  const parts = wordsIn(dictionary, query);
  if (parts.length > 0) return parts.slice(0, suggestionsAtMost);
  const isMeant = (written: string): boolean => isNearly(heard(written), heard(typed));
  const near = dictionary.entries.filter(({ word }) => isMeant(plainly(word)));
  return near.length > 0 ? near : dictionary.entries.filter(({ forms }) => [...forms.keys()].some(isMeant));
}

/** Children write what they hear: "elefant", "tommorow", "dont", "icecream". Americans write "color" and "realize", some "café". */
const heard = (word: string): string =>
  word
    .normalize('NFD')
    .replaceAll(/\p{Mark}/gu, '')
    .replaceAll('iz', 'is')
    .replaceAll(/[' -]/g, '')
    .replaceAll('our', 'or')
    .replaceAll('ph', 'f')
    .replaceAll('ck', 'k')
    .replaceAll(/([a-z])\1/g, '$1');

/** One letter wrong, missing, too many, or two in the wrong order, as in "freind". */
function isNearly(word: string, typed: string): boolean {
  if (Math.abs(word.length - typed.length) > 1) return false;
  let start = 0;
  while (start < word.length && word[start] === typed[start]) start++;
  let end = 0;
  while (end < Math.min(word.length, typed.length) - start && word.at(-1 - end) === typed.at(-1 - end)) end++;
  const [wrong, instead] = [word.slice(start, word.length - end), typed.slice(start, typed.length - end)];
  return Math.max(wrong.length, instead.length) <= 1 || (wrong.length === 2 && wrong === instead.slice(1) + instead.slice(0, 1));
}
