import type { PartOfSpeech } from './part-of-speech';

export type Forms = ReadonlyMap<string, ReadonlySet<PartOfSpeech>>;

/** "stop" gives "stopping": one vowel and one consonant at the end of a word with one syllable. */
const doubles = (word: string): boolean => /^[^aeiou]*(?:qu)?[aeiou][^aeiouwxy]$/.test(word);

function withEnding(word: string, ending: 'ing' | 'ed' | 'er' | 'est'): string {
  if (ending === 'ing') {
    if (word.endsWith('ie')) return `${word.slice(0, -2)}ying`;
    if (/[aeiouy].*[^eoy]e$/.test(word)) return `${word.slice(0, -1)}ing`;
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

/** What the rules of English make of a word as this part of speech. `forms.txt` knows where they are wrong. */
function formsByRule(word: string, kind: PartOfSpeech): readonly string[] {
  if (word.includes("'")) return [];
  if (kind === 'noun') return [withS(word)];
  if (kind === 'verb') return [withS(word), withEnding(word, 'ing'), withEnding(word, 'ed')];
  const isShort = /^[^aeiou]*[aeiou]+[^aeiou]*e?$/.test(word) || /[^aeiou]y$/.test(word);
  return kind === 'adjective' && isShort ? [withEnding(word, 'er'), withEnding(word, 'est')] : [];
}

/** Lines of `forms.txt` by word and part of speech: "begin verb". */
export type ListedForms = ReadonlyMap<string, readonly string[]>;

export const readForms = (lines: readonly string[]): ListedForms =>
  new Map(
    lines.map((line) => {
      const [word, kind, ...forms] = line.split(' ');
      return [`${word} ${kind}`, forms];
    }),
  );

/** All forms of a word but the word itself, by list where it has the word, else by rule. */
export function formsOf(word: string, kinds: ReadonlySet<PartOfSpeech>, listed: ListedForms): Forms {
  const forms = new Map<string, ReadonlySet<PartOfSpeech>>();
  for (const kind of kinds) {
    for (const form of listed.get(`${word} ${kind}`) ?? formsByRule(word, kind)) {
      forms.set(form, new Set([...(forms.get(form) ?? []), kind]));
    }
  }
  return forms;
}
