/** Other ways to write what the entries say: kanji for words that are explained in kana, Traditional Chinese characters. */
import { execFileSync } from 'node:child_process';
import { readFile } from 'node:fs/promises';

const han = /\p{Script=Han}/u;

/** Kanji of other words, which only sound like words in the entries. */
const unlike = new Set('却って 掟 排他 反転 転々 夫 儘 運 大 嗚呼 長居 最期の 最期に 貯金 政令'.split(' '));

/** "傘 [かさ] /(n) umbrella/parasol/(P)/" by the kana, without what stands in brackets. */
async function readEdict(bare) {
  const text = new TextDecoder('euc-jp').decode(await readFile('/usr/share/edict/edict'));
  const byKana = new Map();
  for (const line of text.split('\n')) {
    const {
      kanji = '',
      reading = '',
      rest = '',
    } = /^(?<kanji>\S+) \[(?<reading>[^\]]+)\] \/(?<rest>.*)$/.exec(line)?.groups ?? {};
    if (!han.test(kanji) || !rest.includes('/(P)/') || unlike.has(kanji)) continue;
    const meanings = rest
      .toLowerCase()
      .split('/')
      .map((meaning) =>
        meaning
          .replaceAll(/\([^)]*\)/g, '')
          .trim()
          .replace(/^(to|a|an|the) /, ''),
      );
    byKana.set(bare(reading), [...(byKana.get(bare(reading)) ?? []), { kanji, meanings }]);
  }
  return byKana;
}

/** One line for each word: "umbrella: 傘". What sounds alike is told apart by its English meaning. */
export async function kanjiOfWords(entries, bare, termsOf) {
  const byKana = await readEdict(bare);
  return entries
    .flatMap(({ key, word, forms, senses }) => {
      const words = [word, ...forms.keys()].join('|');
      // "To be" begins half of all explanations.
      const named = word === 'be' ? /^be$/ : new RegExp(String.raw`(?<![\w'])(?:${words})(?![\w'])`, 'i');
      const terms = [...new Set(senses.flatMap(({ meaning }) => termsOf(meaning.ja)))];
      const kanji = terms.flatMap((term) => {
        const ending = /.(する|な|に|の|と)$/.exec(term)?.[1] ?? '';
        const written = (text, end) => (byKana.get(bare(text)) ?? []).map((way) => ({ ...way, kanji: way.kanji + end }));
        const ways = [...written(term, ''), ...(ending ? written(term.slice(0, -ending.length), ending) : [])];
        const meant = ways.filter(({ meanings }) => meanings.some((meaning) => named.test(meaning)));
        if (meant.length > 0) return meant;
        // "うんてんする" is only one word, though "drive" isn't what it is called there.
        return ways.length === 1 && /^[ぁ-ん ]{2,}$/u.test(term) ? ways : [];
      });
      const missing = [...new Set(kanji.map((way) => way.kanji))].filter((way) => !terms.includes(way));
      return missing.length > 0 ? [`${key}: ${missing.join(' ')}`] : [];
    })
    .sort();
}

/** One line for each character that is written otherwise in Taiwan, Hong Kong or old books: "猫貓". */
export function traditionalOf(entries) {
  const meanings = entries.flatMap(({ senses }) => senses.map(({ meaning }) => meaning['zh-Hans'])).join('\n');
  const found = new Map();
  for (const region of ['s2t', 's2tw', 's2hk']) {
    const traditional = Array.from(execFileSync('opencc', ['-c', `${region}.json`], { input: meanings }).toString());
    Array.from(meanings).forEach((sign, i) => {
      if (han.test(sign)) found.set(sign, (found.get(sign) ?? new Set()).add(traditional[i]));
    });
  }
  // "面" stays what it is in "裡面", but not in "麵條".
  return Array.from(found, ([sign, ways]) => sign + [...ways].join(''))
    .filter((line) => !/^(.)\1$/u.test(line))
    .sort();
}
