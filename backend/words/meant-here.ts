import { bare, type Dictionary, plainly } from './dictionary';
import type { Entry, Sense } from './entry';
import { Sentence } from './sentence';

/** Where a word was tapped. */
export interface Place {
  readonly sentence: string;
  /** Offset of the word in the sentence. */
  readonly start: number;
  /** What the author says in Chinese and Japanese about the sentence, and about these very words. */
  readonly translations: readonly string[];
  readonly glosses: readonly string[];
}

/** An entry with the sense that is meant first. */
export interface Meant {
  readonly entry: Entry;
  readonly senses: readonly Sense[];
}

/**
 * The sense that a word has in its sentence. An author's translation tells most: a bat that is 蝙蝠 there
 * isn't for hitting balls. Then the words around it, then the order of the dictionary, where usual senses stand first.
 */
export function meantHere(dictionary: Dictionary, written: string, place?: Place): Meant | undefined {
  const single = dictionary.find(written);
  if (!place) return single[0] && { entry: single[0], senses: sensesOfForm(single[0], written) };

  const sentence = new Sentence(dictionary, place.sentence);
  const at = sentence.tokens.findIndex(({ start }) => start === place.start);
  const phrases = dictionary.phrasesWith(written).filter((phrase) => standsAt(dictionary, phrase, sentence, at));
  const translations = sidesOf(place);
  const weighed = [...phrases, ...single].flatMap((entry, rank) => {
    const isPhrase = rank < phrases.length;
    return sensesOfForm(entry, written).map((sense, index) => ({
      entry,
      sense,
      weight:
        likeness(sense, translations) +
        2 * likeness(sense, place.glosses) +
        (isPhrase ? weightOfPhrase(entry, sense) : sentence.suits(sense, at) - (rank - phrases.length) / 5) -
        index / 10,
    }));
  });
  const [best] = weighed.sort((a, b) => b.weight - a.weight);
  return best && { entry: best.entry, senses: [best.sense, ...best.entry.senses.filter((sense) => sense !== best.sense)] };
}

const quoted = /[“「][^”」]*[”」]?/g;

/** For a quoted word, the quoted parts of the translations; for any other, the rest: "Tom had only one: “Did you eat it?”" */
function sidesOf({ sentence, start, translations }: Place): readonly string[] {
  const isQuoted = Array.from(sentence.matchAll(quoted)).some(
    ({ 0: text, index }) => index <= start && start < index + text.length,
  );
  return translations.map((text) => (isQuoted ? (text.match(quoted) ?? []).join('') : text.replaceAll(quoted, '')) || text);
}

/** The more words work together, the surer. A thing such as "stomach ache" is named by all of them. */
const weightOfPhrase = ({ word }: Entry, { partOfSpeech }: Sense): number =>
  word.split(' ').length / 2 + (partOfSpeech === 'noun' ? 1.2 : 0.8);

/** "flies" can be many flies or what a bird does; "flew" is only the latter. */
function sensesOfForm(entry: Entry, written: string): readonly Sense[] {
  const kinds = entry.forms.get(plainly(written));
  const fitting = kinds ? entry.senses.filter(({ partOfSpeech }) => kinds.has(partOfSpeech)) : [];
  return fitting.length > 0 ? fitting : entry.senses;
}

/** Whether the words of a phrase stand around this one, with up to three others inside where the phrase opens. */
function standsAt(dictionary: Dictionary, phrase: Entry, sentence: Sentence, at: number): boolean {
  const { tokens } = sentence;
  const words = plainly(phrase.word).split(' ');
  const isWord = (index: number, word: string | undefined): boolean => {
    const written = tokens[index]?.word;
    return (
      written !== undefined &&
      (written === word || dictionary.find(written).some((entry) => plainly(entry.word) === word && entry.forms.has(written)))
    );
  };
  for (let from = Math.max(0, at - words.length - 2); from <= at; from++) {
    const last = from + words.length - 1;
    if (!words.slice(0, -1).every((word, index) => isWord(from + index, word))) continue;
    for (let gap = 0; gap <= (phrase.opens ? 3 : 0); gap++) {
      const end = last + gap;
      if (!isWord(end, words.at(-1)) || !sentence.isTogether(from, end)) continue;
      // "Put the cup on the table" isn't about wearing a cup.
      const goesOn =
        gap > 0 && sentence.isTogether(end, end + 1) && /^(the|an?|my|your|his|her)$/.test(tokens[end + 1]?.word ?? '');
      if ((at < last || at === end) && !goesOn) return true;
    }
  }
  return false;
}

/** How much of a sense's own words stand in these texts: 0 for nothing, more for longer words. */
function likeness({ meaning }: Sense, texts: readonly string[]): number {
  const all = texts.map(bare).join('\n');
  // Kanji in brackets would find Chinese.
  const heard = [meaning['zh-Hans'], meaning.ja.replaceAll(/（\p{Script=Han}+）/gu, '')].map((text) =>
    Math.max(
      0,
      ...bare(text)
        .split(betweenTerms)
        .map((term) => likenessOf(term, all)),
    ),
  );
  return heard.reduce((sum, value) => sum + value, 0);
}

function likenessOf(term: string, text: string): number {
  if (term === '') return 0;
  const parts = term.split(/[.…~〜]+/).filter((part) => part !== '');
  // "在……上" is there where something stands between.
  if (parts.length > 1) return new RegExp(parts.join('.{1,8}')).test(text) ? 0.9 : 0;
  if (parts[0] !== term) return term.includes('〜') ? 0 : likenessOf(parts[0] ?? '', text);
  // These stand in every other sentence.
  if (/^[ぁ-ん在]$/.test(term)) return 0;
  const named = term.replace(/(?<=..)する$/, '');
  // "でんわして" is said with "でんわする".
  if (text.includes(term) || (named !== term && new RegExp(`${named}[しすさ]`).test(text)))
    return 0.6 + Math.min(term.length, 3) * 0.3;
  // What changes in Japanese verbs, and 的 and 了 in Chinese, stand at the end.
  const stem = term.slice(0, -1);
  if (stem.length >= 2 && text.includes(stem)) return 0.5 + Math.min(stem.length, 3) * 0.2;
  return /^\p{Script=Han}{2}$/u.test(term) && text.includes(stem) ? 0.3 : 0;
}

const betweenTerms = /[；;，,、（）()/]+/;

/** The words of a meaning one by one: "看；看见" has two, and "ねこ（猫）" can be written in two ways. */
export const termsOf = (meaning: string): readonly string[] =>
  meaning.split(/[；，、（）()…~～/]+/).flatMap((term) => term.trim() || []);
