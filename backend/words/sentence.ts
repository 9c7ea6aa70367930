import { type Dictionary, plainly } from './dictionary';
import type { Sense } from './entry';
import type { PartOfSpeech } from './part-of-speech';

interface Token {
  readonly word: string;
  readonly start: number;
  readonly end: number;
}

const wordsOf = (text: string): ReadonlySet<string> => new Set(text.split(' '));

const determiners = wordsOf(
  'a an the my your his her its our their this that these those some any no every each another one two three four five',
);
const subjects = wordsOf('i you he she it we they who somebody everybody everyone nobody');
const objects = wordsOf('me him them us it');
const beforeVerbs = wordsOf(
  "to can can't could couldn't will won't would let's don't didn't doesn't must please i'll we'll he'll",
);
const beforeAdjectives = wordsOf("am is are was were be been isn't aren't wasn't weren't it's very too so how as");
const betweenVerbs = wordsOf('not never always already just all still also ever really both only probably');

/** What follows "it" in "it started to rain" and "it was still today". */
const weatherOrTime =
  /^( (is|was|started to|began to|will|still|already|often|very|too))* (rain|snow|sunny|windy|cloudy|late|today|tomorrow)/;

const inQuestions = /^(do|does|did|can|could|will|would|shall|should|must|may|might)$/;

const isBe = (word = ''): boolean => /^(am|is|are|was|were|be|been)$/.test(word);

/** A sentence as its words, with what the dictionary says of each: enough to tell a noun from a verb. */
export class Sentence {
  readonly tokens: readonly Token[];
  readonly #dictionary: Dictionary;
  readonly #text: string;

  constructor(dictionary: Dictionary, text: string) {
    this.#dictionary = dictionary;
    this.#text = text;
    this.tokens = Array.from(text.matchAll(/[A-Za-z]+(?:['’-][A-Za-z]+)*/g), ({ 0: word, index }) => ({
      word: plainly(word),
      start: index,
      end: index + word.length,
    }));
  }

  /** Whether nothing but spaces stands between these words. */
  isTogether(from: number, to: number): boolean {
    const last = this.tokens[to];
    if (from < 0 || !last) return false;
    return this.tokens
      .slice(from, to)
      .every(({ end }, index) => /^\s+$/.test(this.#text.slice(end, this.tokens[from + index + 1]?.start)));
  }

  /** How well a sense's part of speech suits the place of a word: about 1 for a sure sign, below 0 where it can't stand. */
  suits({ partOfSpeech, use }: Sense, at: number): number {
    const word = this.tokens[at]?.word ?? '';
    const before = this.isTogether(at - 1, at) ? this.tokens[at - 1]?.word : undefined;
    const after = this.isTogether(at, at + 1) ? this.tokens[at + 1]?.word : undefined;
    if (use === 'helper') return this.#helps(at) ? 1.6 : -1.6;
    if (use === 'link') {
      if (word === 'as') return this.#isOneOfTwo(at) ? 1.6 : -1.6;
      // "keeps my neck warm"
      const quality = /^ke(ep|pt)/.test(word) && after !== undefined && determiners.has(after) ? at + 3 : at + 1;
      return after !== undefined && this.#beginsQuality(quality) ? 0.9 : -0.6;
    }
    switch (partOfSpeech) {
      case 'noun':
        // "my left foot"
        if (before !== undefined && determiners.has(before))
          return after !== undefined && this.#can(word, 'adjective') && this.#can(after, 'noun') ? 0 : 0.6;
        // "to rain", "it answers my question", "phone me"
        return before === 'to' ||
          (before !== undefined && subjects.has(before)) ||
          (after !== undefined && (determiners.has(after) || objects.has(after)))
          ? -0.6
          : 0;
      case 'verb':
        if (before !== undefined && determiners.has(before)) return -0.4;
        if (before !== undefined && (subjects.has(before) || beforeVerbs.has(before))) return 0.6;
        // "How could Tom answer", "an octopus can open it"
        if (this.isTogether(at - 2, at) && inQuestions.test(this.tokens[at - 2]?.word ?? '')) return 0.6;
        if (word === 'can' && after !== undefined && this.#can(after, 'verb')) return 1.2;
        return after !== undefined && (determiners.has(after) || objects.has(after)) ? 0.4 : 0;
      case 'adjective':
        // "all the boats", "all eight"
        if (/^(all|both|half|such)$/.test(word)) return before !== undefined && subjects.has(before) ? -0.6 : 0.4;
        if (after !== undefined && (determiners.has(after) || subjects.has(after))) return -0.6;
        // "in the dark"
        if (after === undefined && before !== undefined && determiners.has(before)) return -1;
        return before !== undefined && (beforeAdjectives.has(before) || determiners.has(before)) ? 0.5 : 0;
      case 'adverb':
        // "when I come home" asks nothing.
        if (word === 'when' && !this.#text.includes('?')) return -1;
        if (after === undefined) return before === 'of' ? -0.6 : 0.3;
        // "on Panda's ear", "blow on it", "no room"
        if (objects.has(after) || (this.#can(after, 'noun') && !this.#can(after, 'adjective') && !this.#can(after, 'adverb')))
          return this.#can(word, 'preposition') || word === 'no' ? -1.2 : 0;
        // "on its beard"
        if (determiners.has(after) || this.#can(after, 'number'))
          return this.#can(word, 'preposition') || this.#can(word, 'adjective') ? -2 : 0;
        return this.#can(after, 'adjective') || this.#can(after, 'adverb') ? 0.4 : 0;
      case 'preposition':
        if (after === undefined) return -0.8;
        return determiners.has(after) ? 0.6 : this.#can(after, 'noun') ? 0.4 : 0.1;
      case 'conjunction':
        if (!this.#beginsClause(at + 1) || (at === 0 && this.#text.includes('?')) || isBe(before)) return -0.4;
        return before !== undefined && !this.#can(before, 'conjunction') && !this.#can(before, 'preposition') ? 1 : 0.6;
      case 'number':
        if (after !== undefined && (this.#can(after, 'noun') || this.#can(after, 'adjective'))) return 0.8;
        // "which one", "the green one"
        return word === 'one' && before !== undefined ? -0.3 : 0;
      case 'pronoun':
        return after !== undefined && (this.#can(after, 'verb') || this.#can(after, 'noun')) ? 0.7 : 0;
      case 'interjection':
        return before === undefined && after === undefined ? 0.8 : -0.4;
      default:
        return 0;
    }
  }

  #can(word: string, partOfSpeech: PartOfSpeech): boolean {
    return this.#dictionary
      .find(word)
      .some((entry) => (entry.forms.get(word) ?? new Set(entry.senses.map((sense) => sense.partOfSpeech))).has(partOfSpeech));
  }

  /** Both in "as cold as ice" and "as much milk as you like" */
  #isOneOfTwo(at: number): boolean {
    const { word } = this.tokens[at] ?? {};
    return [-4, -3, -2, 2, 3, 4].some(
      (steps) => this.tokens[at + steps]?.word === word && this.isTogether(Math.min(at, at + steps), Math.max(at, at + steps)),
    );
  }

  /** "cold", "very cold", "so cold" */
  #beginsQuality(at: number): boolean {
    const word = this.tokens[at]?.word ?? '';
    return /^(very|so|too)$/.test(word) || (!determiners.has(word) && this.#can(word, 'adjective'));
  }

  /** Behind "little octopus"; "this" can stand without a noun. */
  #afterNoun(at: number): number {
    const [word = '', next = ''] = [this.tokens[at]?.word, this.tokens[at + 1]?.word];
    if ((this.#can(word, 'adjective') || word.endsWith('ed')) && this.#can(next, 'noun')) return this.#afterNoun(at + 1);
    return this.#can(word, 'noun') ? at + 1 : at;
  }

  #beginsClause(at: number): boolean {
    for (let to = at; to < at + 5 && (to === at || this.isTogether(to - 1, to)); to++) {
      const word = this.tokens[to]?.word ?? '';
      if (this.#can(word, 'verb') && (to === at || !determiners.has(this.tokens[to - 1]?.word ?? ''))) return true;
    }
    return false;
  }

  /** "did" in "Did the goat eat it?", "was" in "was singing", "has" in "has never seen", "to" in "to see", "there" in "there is". */
  #helps(at: number): boolean {
    const helper = this.tokens[at]?.word ?? '';
    // "There was the moon" shows where it was.
    if (helper === 'there')
      return isBe(this.tokens[at - 1]?.word) ? at === 1 : isBe(this.tokens[at + 1]?.word) && this.tokens[at + 2]?.word !== 'the';
    // "a man who sings"
    if (helper === 'who') return this.isTogether(at - 1, at) && this.#can(this.tokens[at - 1]?.word ?? '', 'noun');
    if (helper === 'it') return weatherOrTime.test(this.#text.slice(this.tokens[at]?.end));
    if (helper === 'going') return this.tokens[at + 1]?.word === 'to' && this.#helps(at + 1);
    if (/^(go|goes|went|gone)$/.test(helper)) return false;
    let next = at + 1;
    if (helper !== 'to') {
      while (next < this.tokens.length && this.isTogether(next - 1, next)) {
        const { word = '', start = 0 } = this.tokens[next] ?? {};
        if (determiners.has(word)) next = this.#afterNoun(next + 1);
        else if (subjects.has(word) || betweenVerbs.has(word) || /[A-Z]/.test(this.#text.charAt(start))) next += 1;
        else break;
      }
    }
    if (!this.isTogether(next - 1, next)) return helper === 'to';
    const word = this.tokens[next]?.word ?? '';
    const forms = this.#dictionary.find(word).filter((entry) => entry.senses.some(({ partOfSpeech }) => partOfSpeech === 'verb'));
    const isBase = forms.some((entry) => plainly(entry.word) === word);
    if (helper === 'to' || /^d(o|oes|id)$/.test(helper)) return isBase;
    if (/^ha(ve|s|d)$/.test(helper))
      return (
        forms.length > 0 &&
        !/(s|ing)$/.test(word) &&
        (!isBase || /^(come|become|run|hurt|put|cut|hit|let|set|shut|read)$/.test(word))
      );
    return word.endsWith('ing') && forms.length > 0;
  }
}
