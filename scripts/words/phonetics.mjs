/**
 * The sounds of a word as a child's dictionary writes them, from the American Arpabet of
 * `cmu-pronouncing-dictionary`: "AE1 P AH0 L" is /ˈæpəl/. The British ones follow from these and the spelling.
 */
const consonants = {
  B: 'b',
  CH: 'tʃ',
  D: 'd',
  DH: 'ð',
  F: 'f',
  G: 'ɡ',
  HH: 'h',
  JH: 'dʒ',
  K: 'k',
  L: 'l',
  M: 'm',
  N: 'n',
  NG: 'ŋ',
  P: 'p',
  R: 'r',
  S: 's',
  SH: 'ʃ',
  T: 't',
  TH: 'θ',
  V: 'v',
  W: 'w',
  Y: 'j',
  Z: 'z',
  ZH: 'ʒ',
};
const american = {
  AA: 'ɑː',
  AE: 'æ',
  AH: 'ʌ',
  AO: 'ɔː',
  AW: 'aʊ',
  AY: 'aɪ',
  EH: 'e',
  ER: 'ɜːr',
  EY: 'eɪ',
  IH: 'ɪ',
  IY: 'iː',
  OW: 'oʊ',
  OY: 'ɔɪ',
  UH: 'ʊ',
  UW: 'uː',
};
const british = { ...american, ER: 'ɜː', OW: 'əʊ' };
const beforeR = { AA: 'ɑː', AO: 'ɔː', EH: 'eə', IH: 'ɪə', IY: 'ɪə', UH: 'ʊə', UW: 'ɔː', AE: 'eə', AY: 'aɪə' };

const longA = new Set(
  "after afternoon answer ask aunt banana basket bath bathroom branch can't castle chance class classroom craft dance dancer draft fast father giraffe glass glasses sunglasses grass half last laugh calf mask pass past path plant plaster rather tomato vase photograph".split(
    ' ',
  ),
);
const shortO = new Set('orange forest tomorrow sorry horrible borrow porridge quarrel'.split(' '));
const withYod = new Set('new news newspaper tuesday student costume dew knew tune tube'.split(' '));
/** "basket", "tennis" and "village", but not "quiet". */
const weakI = /([^aeiou]et|it|ine?|ist|is|ise|ute|ed|es|[ai]ge|idge|ach)$/;
const onsets = new Set(
  'pl bl kl ɡl fl sl pr br tr dr kr ɡr fr θr ʃr tw dw kw ɡw sw sp st sk sm sn spl spr str skr skw pj bj kj mj fj vj hj nj tj dj'.split(
    ' ',
  ),
);

const isVowel = (phone) => phone !== undefined && /\d$/.test(phone);

/** Arpabet phones with the sound of each. What is silent at the end of a British word is left out. */
function soundsOf(word, phones, isBritish) {
  return phones.flatMap((phone, i) => {
    const [name, stress] = [phone.replace(/\d/, ''), phone.slice(-1)];
    const next = phones[i + 1];
    if (!isVowel(phone)) {
      const silent = isBritish && name === 'R' && isVowel(phones[i - 1]) && !isVowel(next);
      const yod = isBritish && /^[TDN]$/.test(name) && next?.startsWith('UW') && withYod.has(word) ? 'j' : '';
      return silent ? [] : [{ sound: consonants[name] + yod }];
    }
    const vowel = (sound) => [{ sound, stress }];
    if (name === 'AH' && stress === '0')
      return vowel(weakI.test(word) && !isVowel(next) && !phones.slice(i + 1).some(isVowel) ? 'ɪ' : 'ə');
    // The "r" between two vowels begins the second one's syllable.
    if (name === 'ER' && isVowel(next)) return [...vowel(stress === '0' ? 'ə' : 'ɜː'), { sound: 'r' }];
    if (name === 'ER' && stress === '0') return vowel(isBritish ? 'ə' : 'ər');
    if (name === 'IY' && stress !== '1') return vowel(i < phones.findIndex((other) => other.endsWith('1')) ? 'ɪ' : 'i');
    if (!isBritish && next === 'R') return vowel({ IY: 'ɪ', UW: 'ʊ', EH: /arr/.test(word) ? 'æ' : 'e' }[name] ?? american[name]);
    if (!isBritish) return vowel(american[name]);
    if (name === 'ER') return vowel('ɜː');
    if (name === 'AE' && longA.has(word)) return vowel('ɑː');
    if (next === 'R' && beforeR[name]) {
      if (!isVowel(phones[i + 2])) return vowel(beforeR[name]);
      if (shortO.has(word)) return vowel('ɒ');
      if (name === 'EH') return vowel(/arr|ara|ari/.test(word) ? 'æ' : /err|er[iy]/.test(word) ? 'e' : 'eə');
      if (name === 'AE') return vowel('æ');
      if (name === 'IH') return vowel(/irr|iri/.test(word) ? 'ɪ' : 'ɪə');
      return vowel(beforeR[name]);
    }
    if (name === 'AA') return vowel(/father|ma$|pa$|^(lava|koala|calm)$/.test(word) ? 'ɑː' : 'ɒ');
    if (name === 'AO') return vowel(/o(?![aur]|ught)/.test(word) && !/al|a[uw]|oor/.test(word) ? 'ɒ' : 'ɔː');
    return vowel(british[name]);
  });
}

/** The mark stands before the syllable: as many consonants belong to it as a word can begin with. */
function marked(sounds) {
  const vowels = sounds.flatMap(({ stress }, i) => (stress === undefined ? [] : [i]));
  if (vowels.length < 2) return sounds.map(({ sound }) => sound).join('');
  const main = sounds.findLastIndex(({ stress }) => stress === '1');
  const marks = new Map();
  vowels.forEach((at, syllable) => {
    const { stress } = sounds[at];
    // A second stress is told only where another syllable lies between: "understand", not "inside".
    if (stress === '0' || (at !== main && vowels[syllable + 1] >= main) || at > main) return;
    const from = syllable === 0 ? 0 : vowels[syllable - 1] + 1;
    let start = at;
    while (start > from) {
      const onset = sounds
        .slice(start - 1, at)
        .map(({ sound }) => sound)
        .join('');
      if (onset === 'ŋ' || (at - start + 1 > 1 && !onsets.has(onset))) break;
      start -= 1;
    }
    marks.set(syllable === 0 ? 0 : start, at === main ? 'ˈ' : 'ˌ');
  });
  return sounds.map(({ sound }, i) => (marks.get(i) ?? '') + sound).join('');
}

/** British and American, or nothing for a word that the dictionary doesn't have. A phrase has the sounds of its words. */
export function phoneticsOf(text, arpabet) {
  const words = text
    .toLowerCase()
    .split(' ')
    .map((word) => ({ word, phones: arpabet[word]?.split(' ') }));
  if (words.some(({ phones }) => phones === undefined)) return undefined;
  return [true, false].map((isBritish) => words.map(({ word, phones }) => marked(soundsOf(word, phones, isBritish))).join(' '));
}
