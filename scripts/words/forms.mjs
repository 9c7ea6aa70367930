/**
 * The forms of words where the rules in `word-forms.ts` are wrong: "begun", "beginning", and that "sheep" has no other.
 * WordNet lists what is irregular, and what a rule makes counts only where a spelling list has it.
 */
import { readFile } from 'node:fs/promises';

const files = { noun: 'noun', verb: 'verb', adjective: 'adj', adverb: 'adv' };
const linesOf = async (file) => (await readFile(file, 'utf8')).split('\n');

/** Lists have other words of these spellings: "canning" is what fills cans, "flied" belongs to baseball. */
const helpers = new Set('can could may might must shall should will would'.split(' '));
const others = new Set(
  'badder baddest calfs dos doubler Englisher flied hided leaded leaved lefter leftest Mrs owner payed righter rightest ringed singed swinged'.split(
    ' ',
  ),
);

const byLetter = (a, b) => (a < b ? -1 : 1);

/** One line for each word and part of speech that needs it: "begin verb began beginning begins begun". */
export async function formsWithoutRule(entries, formsByRule) {
  const lists = await Promise.all(['american', 'british'].map((kind) => linesOf(`/usr/share/dict/${kind}-english-large`)));
  const spelled = new Set(lists.flat().map((word) => word.normalize('NFD').replaceAll(/\p{Mark}/gu, '')));
  const verbs = new Set((await linesOf('/usr/share/wordnet/index.verb')).map((line) => line.split(' ')[0]));
  const found = [];
  for (const [kind, file] of Object.entries(files)) {
    const irregular = new Map();
    for (const line of await linesOf(`/usr/share/wordnet/${file}.exc`)) {
      const [form, ...words] = line.split(' ');
      for (const word of words) irregular.set(word, [...(irregular.get(word) ?? []), form]);
    }
    for (const { word, key, senses } of entries) {
      if (key !== word || !spelled.has(word) || !senses.some(({ partOfSpeech }) => partOfSpeech === kind)) continue;
      const listed = (irregular.get(word) ?? []).filter((form) => form !== word && /^[a-z]+$/.test(form));
      const byRule = formsByRule(word, kind);
      const alike =
        kind === 'verb' || kind === 'noun'
          ? [word.replace(/o$/, 'oes'), word.replace(/ch$/, 'chs'), word.replace(/man$/, 'men')]
          : [];
      const isForm = (form) => {
        if (form === word || !spelled.has(form) || others.has(form)) return false;
        // "seed" and "putted" belong to other verbs, and "foots" isn't said of feet.
        if (kind === 'verb') return listed.length === 0 || !(verbs.has(form) || form.startsWith(word + word.at(-1)));
        return kind !== 'noun' || !verbs.has(word) || listed.every((other) => other.startsWith(word));
      };
      const forms =
        kind === 'verb' && helpers.has(word)
          ? []
          : [...new Set([...listed, ...[...byRule, ...alike].filter(isForm)])].toSorted(byLetter);
      if (forms.join() !== byRule.toSorted(byLetter).join()) found.push([word, kind, ...forms].join(' '));
    }
  }
  return found.toSorted(byLetter);
}
