import type { Explained } from './book-source';

const chinese = /\p{Script=Han}/u;

/** Judges the single texts of a book, and collects what is wrong with their places. */
export function textCheck(key: string) {
  const faults: string[] = [];
  const say = (place: string, fault: string): void => {
    faults.push(`${key}, ${place}: ${fault}`);
  };

  const explained: { readonly place: string; readonly texts: Explained }[] = [];
  const explain = (place: string, texts: Explained, sentence?: string): void => {
    explained.push({ place, texts });
    if (!chinese.test(texts['zh-Hans'])) say(place, `the Chinese text holds no Chinese: "${texts['zh-Hans']}"`);
    if (chinese.test(texts.en)) say(place, `the English text holds Chinese: "${texts.en}"`);
    else if (sentence !== undefined && bare(texts.en) === bare(sentence))
      say(place, 'the English text only repeats the sentence');
    if (chinese.test(texts.ja ?? '')) say(place, `children read kana, not kanji: "${texts.ja}"`);
  };
  const english = (place: string, text: string): boolean => {
    if (text !== text.trim() || /\s{2}|[\n\t]/.test(text)) say(place, `spaces too many: "${text}"`);
    else if (chinese.test(text)) say(place, `Chinese in an English text: "${text}"`);
    else if (/[A-Za-z]’[A-Za-z]/.test(text)) say(place, `write the apostrophe inside a word as ', not ’: "${text}"`);
    else return true;
    return false;
  };
  /** A book is explained in Japanese as a whole, or not at all. */
  const japanese = (): void => {
    const without = explained.filter(({ texts }) => texts.ja === undefined);
    if (without.length < explained.length)
      for (const { place } of without) say(place, 'the Japanese text is missing, though the rest of the book has it');
  };
  return { faults, say, explain, english, japanese };
}

export type TextCheck = ReturnType<typeof textCheck>;

function bare(text: string): string {
  return text
    .toLowerCase()
    .replaceAll(/[^a-z0-9 ]/g, '')
    .trim();
}
