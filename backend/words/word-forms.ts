import type { PartOfSpeech } from './entry';

export type Forms = ReadonlyMap<string, ReadonlySet<PartOfSpeech>>;

/** "stop" gives "stopping": one vowel and one consonant at the end of a word with one syllable. */
const doubles = (word: string): boolean => /^[^aeiou]*(?:qu)?[aeiou][^aeiouwxy]$/.test(word);

function withEnding(word: string, ending: 'ing' | 'ed' | 'er' | 'est'): string {
  if (ending === 'ing') {
    if (word.endsWith('ie')) return `${word.slice(0, -2)}ying`;
    if (/[^eoy]e$/.test(word)) return `${word.slice(0, -1)}ing`;
  } else {
    if (word.endsWith('e')) return `${word}${ending.slice(1)}`;
    if (/[^aeiou]y$/.test(word)) return `${word.slice(0, -1)}i${ending}`;
  }
  return `${word}${doubles(word) ? word.at(-1) : ''}${ending}`;
}

function withS(word: string): string {
  if (/(?:s|x|z|ch|sh)$/.test(word)) return `${word}es`;
  return /[^aeiou]y$/.test(word) ? `${word.slice(0, -1)}ies` : `${word}s`;
}

/** All forms of a word but the word itself. `irregular` ones, written by hand, take the place of "-ed", "-er" and "-est". */
export function formsOf(word: string, kinds: ReadonlySet<PartOfSpeech>, irregular: readonly string[]): Forms {
  const forms = new Map<string, ReadonlySet<PartOfSpeech>>();
  const add = (form: string, kind: PartOfSpeech): void => {
    forms.set(form, new Set([...(forms.get(form) ?? []), kind]));
  };
  if (kinds.has('noun')) add(withS(word), 'noun');
  if (kinds.has('verb')) {
    add(withS(word), 'verb');
    add(withEnding(word, 'ing'), 'verb');
    if (irregular.length === 0) add(withEnding(word, 'ed'), 'verb');
  }
  const isShort = /^[^aeiou]*[aeiou]+[^aeiou]*e?$/.test(word) || /[^aeiou]y$/.test(word);
  if (kinds.has('adjective') && irregular.length === 0 && isShort) {
    add(withEnding(word, 'er'), 'adjective');
    add(withEnding(word, 'est'), 'adjective');
  }
  for (const form of irregular) forms.set(form, kinds);
  return forms;
}
