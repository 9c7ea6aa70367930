/*
 * Builds listening exercises from what a book has recordings for; anything without a recording is
 * left out. Words and single sentences are first brought to one shape and then share heardAlone,
 * which picks some, asks for their meaning and takes wrong answers from the same kind. Scenes
 * bring their own questions and wrong answers. Each practice returns its recordings beside the
 * exercises, tied together by the exercise ids.
 */
import type { Explained, LineSource } from '../library/book-source';
import type { Book } from '../library/library';
import { placeOfWords } from '../library/place-of-words';
import { sceneRecordingOf, secretClipOf } from '../library/recorded';
import { choice, filled, inLanguage, othersThan, type Wording } from './exercise';
import { mixed } from './mixing';
import type { Practice } from './practice';
import { itemsOf, meaningOf } from './words';

/**
 * Answers per question, the right one included, so three others are asked for.
 */
const count = 4;
/**
 * Holds for words and for sentences separately; the questions of scenes aren't cut.
 */
const exercisesAtMost = 10;
const instruction = { 'zh-Hans': '听一听，选一选。', en: 'Listen and choose.', ja: 'きいて えらぼう。' };

/** A word is heard; what does it mean? */
export function wordListening(book: Book): Practice {
  const words = itemsOf(book, 'word').map((word) => ({
    itemId: word.id,
    text: word.source.word,
    explained: word.source.meaning,
    explanation: meaningOf(word),
  }));
  return heardAlone(book, words, {
    kind: 'listening_word',
    category: 'word_meaning',
    prompt: { 'zh-Hans': '这个单词是什么意思？', en: 'What does the word mean?', ja: 'この たんごの いみは？' },
  });
}

/** A sentence is heard that the story doesn't have; what does it say? */
export function sentenceListening(book: Book): Practice {
  const sentences = [...itemsOf(book, 'word'), ...itemsOf(book, 'phrase')].map(({ id, example: { text, explained } }) => ({
    itemId: id,
    text,
    explained,
    explanation: filled({ 'zh-Hans': '{text} {explained}', en: '{text}', ja: '{text} {explained}' }, { text, explained }),
  }));
  return heardAlone(book, sentences, {
    kind: 'listening_sentence',
    category: 'sentence_meaning',
    prompt: { 'zh-Hans': '哪一句和你听到的意思一样？', en: 'Which one fits?', ja: 'きこえた ぶんの いみは どれ？' },
  });
}

interface Spoken {
  readonly itemId: string;
  readonly text: string;
  readonly explained: Explained;
  readonly explanation: Wording;
}

function heardAlone(
  book: Book,
  texts: readonly Spoken[],
  { kind, category, prompt }: { readonly kind: string; readonly category: string; readonly prompt: Explained },
): Practice {
  // The wrong answers are drawn from this full list too, not just from the ten that are asked.
  const recorded = texts.filter(({ text }) => secretClipOf(book, text) !== undefined);
  // The seed has the book's key and the kind, so the same texts in the same order give the same
  // choice. A longer or reordered list may change which text gets which id.
  const chosen = mixed(recorded, `${book.key} ${kind}`).slice(0, exercisesAtMost);
  // Exercises and recordings both take their id from the place in `chosen`, so the two lists must
  // keep its order.
  const idOf = (index: number): string => `${kind}_${index + 1}`;
  return {
    exercises: chosen.map((spoken, index) => {
      const id = idOf(index);
      const others = othersThan(spoken, recorded, count - 1, { seed: `${book.key} ${id}`, textOf: ({ explained }) => explained });
      return choice(book, {
        id,
        type: 'single_choice',
        instruction,
        prompt: prompt.en,
        right: spoken.explained,
        wrong: others.map(({ explained }) => explained),
        explanation: spoken.explanation,
        // The refs are sorted because `spoken` would otherwise stand first and show which item is
        // the right one.
        more: (locale) => ({
          prompt_translation: inLanguage(prompt, locale),
          learning_refs: [spoken, ...others].map(({ itemId }) => itemId).sort(),
          audio_asset_ref: secretClipOf(book, spoken.text),
          category,
          material_id: id,
        }),
      });
    }),
    recordings: chosen.map(({ text, explained }, index) => ({
      id: idOf(index),
      lines: [{ speaker: 'narrator', text, explained }],
      exerciseIds: [idOf(index)],
    })),
  };
}

/** Two speakers are heard; what happens? */
export function sceneListening(book: Book): Practice {
  const scenes = book.source.scenes.flatMap(({ lines, questions }, index) => {
    const audio = sceneRecordingOf(book, index + 1);
    const taught = taughtIn(book, lines);
    if (audio === undefined || taught.length === 0) return [];
    // The number is the scene's place in the book, not among those kept: if scene 1 drops out, the
    // first question of scene 2 is still listening_scene_2_1.
    const material = `listening_scene_${index + 1}`;
    const exercises = questions.map((question, at) =>
      choice(book, {
        id: `${material}_${at + 1}`,
        type: 'single_choice',
        instruction,
        prompt: question.question,
        right: question.answer,
        wrong: question.wrong,
        explanation: question.because,
        more: (locale) => ({
          prompt_translation: inLanguage(question.explained, locale),
          learning_refs: taught,
          audio_asset_ref: audio,
          category: 'scene_comprehension',
          material_id: material,
        }),
      }),
    );
    return [{ exercises, recording: { id: material, lines, exerciseIds: exercises.map(({ id }) => id) } }];
  });
  return { exercises: scenes.flatMap(({ exercises }) => exercises), recordings: scenes.map(({ recording }) => recording) };
}

/** The words and phrases of the book that a scene uses. */
function taughtIn(book: Book, lines: readonly LineSource[]): string[] {
  // Lower case here and in the words looked for lets a word at the start of a sentence match.
  const text = lines.map((line) => line.text.toLowerCase()).join(' ');
  // Either form will do, the one in the story or the one in the example, so an item that changes
  // its form between them can still be found.
  return [...itemsOf(book, 'word'), ...itemsOf(book, 'phrase')]
    .filter(({ shown }) => [shown.inStory, shown.inExample].some((words) => placeOfWords(text, words.toLowerCase()) >= 0))
    .map(({ id }) => id);
}
