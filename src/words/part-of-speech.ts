/**
 * Brings the written forms of a part of speech to one key. The table is turned around once, when
 * the module loads, so that `normalizePartOfSpeech` needs a single lookup.
 */
const spellings = {
  noun: ['noun', 'n', 'n.', '名词'],
  pronoun: ['pronoun', 'pron', 'pron.', '代词'],
  verb: ['verb', 'v', 'v.', '动词'],
  adjective: ['adjective', 'adj', 'adj.', '形容词'],
  adverb: ['adverb', 'adv', 'adv.', '副词'],
  preposition: ['preposition', 'prep', 'prep.', '介词'],
  conjunction: ['conjunction', 'conj', 'conj.', '连词'],
  interjection: ['interjection', 'int', 'int.', '感叹词'],
};

export type PartOfSpeech = keyof typeof spellings | 'other';

const bySpelling = new Map(
  Object.entries(spellings).flatMap(([key, names]) => names.map((name) => [name, key as PartOfSpeech] as const)),
);

/** Reads the part of speech as dictionaries and books write it: "n.", "noun", "名词". */
export function normalizePartOfSpeech(written: string | null): PartOfSpeech {
  // " N. " becomes "n." and gives 'noun'; null and unlisted spellings give 'other'.
  return bySpelling.get(written?.trim().toLowerCase() ?? '') ?? 'other';
}
