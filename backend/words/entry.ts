import { type PartOfSpeech, partsOfSpeech, type Use, uses } from './part-of-speech';
import { type Forms, formsOf, type ListedForms } from './word-forms';

/** In plain text files (`entries/*.txt`), as README.md beside them tells. */
export interface Entry {
  /** The word, with a number where another one is spelled alike: "close" rhymes with "nose", "close2" doesn't. */
  readonly key: string;
  /** One word, or the words of a phrase such as "wake up". */
  readonly word: string;
  /** Other words may stand before the last one: "pick … up", "pick the box up". */
  readonly opens: boolean;
  /** Every other form of one word, with the parts of speech that it can be. A phrase has none: its words have theirs. */
  readonly forms: Forms;
  readonly senses: readonly Sense[];
}

export interface Sense {
  readonly partOfSpeech: PartOfSpeech;
  readonly use?: Use | undefined;
  readonly meaning: Meaning;
  readonly examples: readonly Example[];
}

export interface Meaning {
  readonly 'zh-Hans': string;
  readonly en: string;
  readonly ja: string;
}

interface Example {
  readonly text: string;
  readonly translation: { readonly 'zh-Hans': string; readonly ja: string };
}

interface Draft {
  readonly head: string;
  readonly senses: (Sense & { readonly examples: Example[] })[];
}

const headword = /^(?<word>[A-Za-z'-]+(?: …)?(?: [A-Za-z'-]+(?: …)?)*)(?<number>\d?)(?: \((?<forms>[^)]+)\))?$/;

/** Reads one file. A line that doesn't fit the format is reported with its number, and the rest is read all the same. */
export function readEntries(text: string, say: (fault: string) => void, listed: ListedForms = new Map()): readonly Entry[] {
  const drafts: Draft[] = [];
  text.split('\n').forEach((line, index) => {
    const fault = (what: string): void => say(`line ${index + 1}, ${what}: "${line}"`);
    if (line.trim() === '' || line.startsWith('#')) return;
    const parts = line.split('|').map((part) => part.trim());
    if (parts.length === 1) {
      drafts.push({ head: line.trim(), senses: [] });
      return;
    }
    const [first = '', second = '', third = ''] = parts;
    const senses = drafts.at(-1)?.senses;
    if (!senses) return fault('a meaning before the first word');
    if (parts.length !== 3 || parts.includes('')) return fault('three texts with | between them are needed');
    const [short = '', ...meaning] = first.split(' ');
    if (short in partsOfSpeech) {
      const partOfSpeech = partsOfSpeech[short as keyof typeof partsOfSpeech];
      senses.push({
        partOfSpeech,
        use: uses[short],
        meaning: { 'zh-Hans': meaning.join(' '), en: second, ja: third },
        examples: [],
      });
    } else {
      const examples = senses.at(-1)?.examples;
      if (!examples) return fault('an example before the first meaning');
      examples.push({ text: first, translation: { 'zh-Hans': second, ja: third } });
    }
  });
  return drafts.flatMap(({ head, senses }) => {
    const { word = '', number = '', forms = '' } = headword.exec(head)?.groups ?? {};
    if (word === '' || senses.length === 0) {
      say(`"${head}" is no word with its forms and sounds, or has no meaning`);
      return [];
    }
    const plain = word.replaceAll(' …', '');
    const kinds = new Set(senses.map(({ partOfSpeech }) => partOfSpeech));
    const written = forms.split(', ').filter((form) => form !== '');
    // The list can't tell two words apart that are spelled alike.
    const ownForms = (): Forms => formsOf(plain, kinds, number === '' ? listed : new Map());
    return {
      key: plain + number,
      word: plain,
      opens: plain !== word,
      forms: plain.includes(' ') ? new Map() : written.length > 0 ? new Map(written.map((form) => [form, kinds])) : ownForms(),
      senses,
    };
  });
}
