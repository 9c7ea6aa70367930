import { partsOfSpeech } from '../library/book-documents';
import type { Book } from '../library/library';
import { type Crossword, layCrossword, type Slot } from './crossword';
import { inLanguage, order, type OrderSolution } from './exercise';
import type { Practice } from './practice';
import { itemsOf, meaningOf } from './words';

const countOf = { BEGINNER: 6, INTERMEDIATE: 7, ADVANCED: 9 } as const;
const size = 9;

/** Words that cross each other: the letters of one help with the next. */
export function wordCross(book: Book): Practice {
  const words = new Map(itemsOf(book, 'word').map((word) => [word.source.word, word]));
  const crossword = layCrossword(
    [...words.keys()].filter((word) => /^[a-z]{3,8}$/.test(word)),
    countOf[book.source.level],
    size,
  );
  if (!crossword) return { exercises: [] };

  const clues = crossword.slots.flatMap((slot, index) => {
    const word = words.get(slot.word);
    if (!word) return [];
    const id = `word_cross_${index + 1}`;
    const given = crossedPlaces(crossword, index);
    const exercise = order(book, {
      id,
      type: 'word_cross',
      instruction: { 'zh-Hans': '按提示拼出单词。', en: 'Spell the word that fits.', ja: 'ヒントに あう たんごを つくろう。' },
      prompt: word.source.meaning,
      right: Array.from(slot.word),
      given,
      as: 'tiles',
      explanation: meaningOf(word),
      more: () => ({ word_refs: [id], board_id: 'word_cross' }),
    });
    return [{ slot, word, exercise, given }];
  });
  return {
    exercises: clues.map(({ exercise }) => exercise),
    beside: (locale) => ({
      words: clues.map(({ word, exercise }) => ({
        word_ref: exercise.id,
        lemma: word.source.word,
        source_kind: 'BOOK',
        meaning: inLanguage(word.source.meaning, locale),
        part_of_speech: partsOfSpeech[word.source.partOfSpeech]?.[locale],
      })),
      board: {
        board_id: 'word_cross',
        row_count: crossword.rows,
        column_count: crossword.columns,
        exercise_order: clues.map(({ exercise }) => exercise.id),
        slots: clues.map(({ slot, exercise, given }) => ({
          exercise_id: exercise.id,
          word_ref: exercise.id,
          row: slot.row,
          column: slot.column,
          direction: slot.down ? 'VERTICAL' : 'HORIZONTAL',
          length: slot.word.length,
          fixed_tiles: fixedTiles(exercise.solution, given),
        })),
      },
    }),
  };
}

const cellsOf = ({ word, row, column, down }: Slot): string[] =>
  Array.from(word, (_, place) => (down ? `${row + place} ${column}` : `${row} ${column + place}`));

/** The letters that words before this one have brought already. */
function crossedPlaces({ slots }: Crossword, index: number): number[] {
  const before = new Set(slots.slice(0, index).flatMap(cellsOf));
  const slot = slots[index];
  return slot ? cellsOf(slot).flatMap((cell, place) => (before.has(cell) ? [place] : [])) : [];
}

function fixedTiles({ pieces, right }: OrderSolution, places: readonly number[]): object[] {
  const free = [...pieces];
  return places.map((offset) => {
    const [tile] = free.splice(
      free.findIndex(({ text }) => text === right[offset]),
      1,
    );
    return { offset, tile_id: tile?.id };
  });
}
