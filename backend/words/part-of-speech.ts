/** By the sign that stands before a meaning. */
export const partsOfSpeech = {
  'n.': 'noun',
  'v.': 'verb',
  'adj.': 'adjective',
  'adv.': 'adverb',
  'prep.': 'preposition',
  'pron.': 'pronoun',
  'conj.': 'conjunction',
  'int.': 'interjection',
  'num.': 'number',
  'art.': 'article',
  'part.': 'particle',
  'rel.': 'pronoun',
  'aux.': 'verb',
  'link.': 'verb',
  'deg.': 'adverb',
} as const;

/** A word that helps others ("did" in "did you eat", "who" in "a man who sings"), or one that leads to a quality ("get" in "get cold", "so" in "so cold"). */
export type Use = 'helper' | 'link';

export const uses: Readonly<Record<string, Use>> = {
  'part.': 'helper',
  'rel.': 'helper',
  'aux.': 'helper',
  'link.': 'link',
  'deg.': 'link',
};

export type PartOfSpeech = (typeof partsOfSpeech)[keyof typeof partsOfSpeech];
