/*
 * Makes exercises in which a heard word is put together from its sounds, with wrong sounds added
 * to choose from. Words are first narrowed to those that can be asked fairly, then to the
 * shortest, and what is left is numbered in the order in which the words came.
 */
import type { Book } from '../library/library';
import { clipOf } from '../library/recorded';
import { filled, inLanguage, order } from './exercise';
import type { Practice } from './practice';
import { canBeToldApart, soundsOf, wrongSounds } from './speech-sounds';
import { type WordItem, wordsInMixedOrder } from './words';

const wordsAtMost = 8;

/**
 * Only Americans hear an "r" in "star". With such words the books would have other exercises than those that children have
 * answered.
 */
const hasAnotherR = ({ source: { phonetic, american } }: WordItem): boolean =>
  (american?.phonetic ?? '').split('r').length > phonetic.split('r').length;

/** The word is heard; which sounds is it made of? The shortest words of the book, as this is hard. */
export function phoneticAssembly(book: Book): Practice {
  const words = wordsInMixedOrder(book, 'phonetic_assembly').flatMap((word) => {
    const sounds = soundsOf(word.source.phonetic) ?? [];
    const recording = clipOf(book, word.source.word);
    // With "stɑː" and the American "stɑːr", splitting at r gives 1 and 2 parts, so the word drops
    // out. Without an American form the count is 1, which is never greater.
    const isFair = canBeToldApart(sounds.map(({ sound }) => sound)) && !hasAnotherR(word);
    return sounds.length > 1 && recording !== undefined && isFair ? [{ word, sounds, recording }] : [];
  });
  // The length of the eighth shortest word. With lengths 2, 3, 3, 3, 4, 4, 4, 5, 5, 6 it is 5:
  // nine words pass the filter, and the slice keeps the first eight of them. With fewer than eight
  // words it is Infinity, and all stay.
  const longest = words.map(({ sounds }) => sounds.length).sort((a, b) => a - b)[wordsAtMost - 1] ?? Infinity;
  return {
    exercises: words
      .filter(({ sounds }) => sounds.length <= longest)
      .slice(0, wordsAtMost)
      .map(({ word, sounds, recording }, index) => {
        const right = sounds.map(({ sound }) => sound);
        // The number of wrong sounds follows the word but stays between 5 and 8: a word of 3
        // sounds asks for 5, one of 6 for 6, one of 10 for 8.
        return order(book, {
          id: `phonetic_assembly_${index + 1}`,
          type: 'phonetic_assembly',
          instruction: {
            'zh-Hans': '听单词，拼出它的音标。',
            en: 'Listen, and build the word from its sounds.',
            ja: 'きいて、たんごの おとを ならべよう。',
          },
          prompt: word.source.word,
          right,
          extra: wrongSounds(right).slice(0, Math.min(8, Math.max(5, right.length))),
          eachCounts: true,
          explanation: filled(
            {
              'zh-Hans': '“{word}”读作 {phonetic}。',
              en: '“{word}” sounds like this: {phonetic}.',
              ja: '「{word}」の はつおんは {phonetic} です。',
            },
            { word: word.source.word, phonetic: word.source.phonetic },
          ),
          more: (locale) => ({
            learning_refs: [word.id],
            audio_asset_ref: recording,
            slot_prefixes: sounds.map(({ stress }) => stress),
            meaning: inLanguage(word.source.meaning, locale),
          }),
        });
      }),
  };
}
