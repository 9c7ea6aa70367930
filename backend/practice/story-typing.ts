import type { Book } from '../library/library';
import { inLanguage } from './exercise';
import type { Practice } from './practice';

/** The app takes no longer sentence. */
const longest = 500;

/** The whole story, to be typed sentence by sentence. */
export function storyTyping(book: Book): Practice {
  const sentences = book.story
    .map((sentence) => ({ ...sentence, text: typeable(sentence.text) }))
    .filter(({ text }) => text !== '' && text.length <= longest);
  if (sentences.length === 0) return { exercises: [] };
  return {
    exercises: [
      {
        id: 'original_typing_001',
        solution: { by: 'typing', sentences: sentences.map(({ id, text }) => ({ id, text })) },
        explanation: '',
        shown: (locale) => ({
          exercise_id: 'original_typing_001',
          type: 'text_typing',
          instruction: inLanguage(
            {
              'zh-Hans': '照着故事，一句一句打出来。',
              en: 'Type the story, one sentence after another.',
              ja: 'おはなしを すこしずつ タイプしよう。',
            },
            locale,
          ),
          sentence_count: sentences.length,
          total_chars: sentences.reduce((sum, { text }) => sum + Array.from(comparable(text)).length, 0),
          sentences: sentences.map(({ id, pageNumber, text, explained }) => ({
            sentence_id: id,
            page_number: pageNumber,
            text_en: text,
            translation: inLanguage(explained, locale),
          })),
        }),
      },
    ],
  };
}

/** Dots and dashes are written with signs that keyboards have. The app takes letters without their accents; emoji are left out. */
const typeable = (text: string): string =>
  text
    .replaceAll('…', '...')
    .replaceAll(/[–—]/g, '-')
    .replaceAll(/[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}\ufe0f\u200d]/gu, '')
    .trim();

/** Two texts are the same when these are: keyboards differ in quotation marks, and two spaces count as one. */
export function comparable(text: string): string {
  return text
    .normalize('NFC')
    .replaceAll(/[“”＂]/g, '"')
    .replaceAll(/[‘’＇]/g, "'")
    .replaceAll(/^[\s\u0085]+|[\s\u0085]+$/g, '')
    .replaceAll(/\s+/g, ' ');
}
