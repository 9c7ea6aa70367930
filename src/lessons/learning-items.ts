/*
 * Reads a book's learning_sections into typed sections and items. Parsing runs in two steps:
 * itemFields picks the fields of each entry by their JSON keys, then parseLearningItem checks
 * segments, word places and recordings against the sentence they belong to. The context passes
 * through both recordings and faults: readAudio makes the audio references, and report receives
 * word places that don't fit. A section's code decides which keys are read and which fields stay
 * null.
 */
import type { AudioTapEvent } from '../audio/audio-activity';
import type { LearningAudioRef } from '../audio/learning-voice';
import {
  anything,
  ifReadable,
  isJsonObject,
  list,
  looseText,
  object,
  textIfAny,
  under,
  type JsonObject,
  type Read,
} from '../base/json';
import type { HighlightedSegment, WordToken } from '../ui/word-tokens';
import { parseHighlightedSegments } from '../words/highlighted-segments';
import type { ReadLearningAudio } from './learning-audio';
import { parseLearningLookupWords } from './lookup-words';

/** What a book teaches, in the order in which it is shown. */
export const learningSectionCodes = ['WORD', 'PHRASE', 'SENTENCE', 'GRAMMAR'] as const;

/**
 * Derived from the list above, so a new code also demands an entry in both key tables below.
 */
export type LearningSectionCode = (typeof learningSectionCodes)[number];

export interface LearningSection {
  readonly code: LearningSectionCode;
  /**
   * Has at least one entry when it comes from parseLearningSections.
   */
  readonly items: readonly LearningItem[];
}

/** A sentence of English with its sound. */
export interface LearningSentence {
  /**
   * May be null for a source or example that the book lacks; story examples without text are
   * removed by the parser.
   */
  readonly text: string | null;
  /**
   * Parsed together with the text, because they are parts of it.
   */
  readonly segments: readonly HighlightedSegment[];
  readonly translation: string | null;
  /**
   * Null when the book gives no path or the path resolves to no address.
   */
  readonly audio: LearningAudioRef | null;
  /** For a sentence of the story: those of its words whose places in the book are known. Null for any other. */
  readonly lookupWords: readonly WordToken<string>[] | null;
}

/**
 * Each part may be missing by itself. The parser gives null for the whole variant when all three
 * are.
 */
export interface LearningUsVariant {
  readonly usSpelling: string | null;
  readonly usPhonetic: string | null;
  readonly note: string | null;
}

export interface LearningItem {
  /**
   * Not empty after parsing, since entries without an id are dropped. It goes into the names of
   * recordings and is the key under which a kept word is looked up.
   */
  readonly id: string;
  readonly code: LearningSectionCode;
  /**
   * Null when the book gives none; headwordOrPlaceholder then supplies a general wording.
   */
  readonly headword: string | null;
  /** What a sentence pattern is for, in a few words. */
  readonly title: string | null;
  readonly meaning: string | null;
  readonly phoneticUk: string | null;
  readonly partOfSpeech: string | null;
  /**
   * May equal the headword; distinctFormInStory tells whether it is worth showing.
   */
  readonly formInStory: string | null;
  /** How that form comes from the headword. */
  readonly formRelation: string | null;
  readonly pronunciationAudio: LearningAudioRef | null;
  /** Where the story has it. */
  readonly source: LearningSentence;
  /**
   * In the order of the book. Recordings are numbered by position in the raw list, so an index
   * here can differ from the number in a recording's name.
   */
  readonly storyExamples: readonly LearningSentence[];
  /** A sentence that isn't in the book. */
  readonly example: LearningSentence;
  /** How a grammar point is built. */
  readonly form: string | null;
  /**
   * Read from 'use' for a sentence pattern and from 'rule' for the other codes.
   */
  readonly usage: string | null;
  readonly usVariant: LearningUsVariant | null;
}

/**
 * Where each code's items lie in the JSON. The same key serves as the path handed to the list
 * reader.
 */
const sectionKeys: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'vocabulary',
  PHRASE: 'phrases',
  SENTENCE: 'sentence_patterns',
  GRAMMAR: 'grammar',
};

/**
 * The field that names an item differs by section. For grammar it is 'title', which is why
 * parseLearningItem doesn't give a grammar item a separate title.
 */
const headwordKeys: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'word',
  PHRASE: 'phrase',
  SENTENCE: 'pattern',
  GRAMMAR: 'title',
};

/** What it takes to read the study material of a book. */
export interface LearningItemContext {
  readonly readAudio: ReadLearningAudio;
  /** For a fault that costs a convenience, not the content. */
  readonly report: (error: unknown, context: string) => void;
}

/** Sections without items are left out. */
export function parseLearningSections(
  { learning_sections: sections }: JsonObject,
  context: LearningItemContext,
): readonly LearningSection[] {
  // A book without study material gives an empty list, not an error.
  if (!isJsonObject(sections)) return [];
  // Going through the codes rather than the JSON's keys fixes the order of sections, and keys that
  // no code stands for are ignored.
  return learningSectionCodes.flatMap((code) => {
    const section = sections[sectionKeys[code]];
    if (!isJsonObject(section) || !Array.isArray(section.items)) return [];
    // Entries without an id go before parseLearningItem runs, so no recording is ever named with
    // an empty id and their word places aren't reported.
    const read = list(itemFields(code))(section.items, sectionKeys[code]).filter(({ id }) => id !== '');
    return read.length > 0 ? [{ code, items: read.map((item) => parseLearningItem(item, code, context)) }] : [];
  });
}

/**
 * Segments, audio and word places are taken as they come. They can only be judged later, with the
 * sentence text and the item's id at hand.
 */
const storyExample = object({
  text: under(['text_en'], textIfAny),
  segments: under(['text_en_segments'], anything),
  translation: textIfAny,
  audio: under(['audio_path'], anything),
  lookupWords: under(['source_sentence_lookup_words'], anything),
});

const usVariant = object({
  usSpelling: under(['spelling'], textIfAny),
  usPhonetic: under(['phonetic'], textIfAny),
  note: textIfAny,
});

/**
 * Depends on the code for two keys only, those of headword and usage. A story_examples value that
 * isn't a list counts as no examples, but a wrong entry inside a list is not passed over.
 */
const itemFields = (code: LearningSectionCode) =>
  object({
    id: under(['learning_id'], looseText),
    headword: under([headwordKeys[code]], textIfAny),
    title: textIfAny,
    meaning: textIfAny,
    phoneticUk: under(['phonetic_uk'], textIfAny),
    partOfSpeech: under(['part_of_speech'], textIfAny),
    formInStory: under(['form_in_story'], textIfAny),
    formRelation: under(['form_relation'], textIfAny),
    pronunciation: under(['pronunciation_audio_path'], anything),
    source: under(['source_sentence_en'], textIfAny),
    sourceSegments: under(['source_sentence_en_segments'], anything),
    sourceTranslation: under(['source_translation'], textIfAny),
    sourceAudio: under(['source_sentence_audio_path'], anything),
    sourceLookupWords: under(['source_sentence_lookup_words'], anything),
    storyExamples: under(['story_examples'], (value, path) => (Array.isArray(value) ? list(storyExample)(value, path) : [])),
    example: under(['example_en'], textIfAny),
    exampleSegments: under(['example_en_segments'], anything),
    exampleTranslation: under(['example'], textIfAny),
    exampleAudio: under(['example_audio_path'], anything),
    form: textIfAny,
    usage: under([code === 'SENTENCE' ? 'use' : 'rule'], textIfAny),
    usVariant: under(['us_variant'], ifReadable(usVariant)),
  });

/**
 * Expects fields read with the same code; otherwise headword and usage would come from another
 * section's keys.
 */
function parseLearningItem(
  item: Read<ReturnType<typeof itemFields>>,
  code: LearningSectionCode,
  { readAudio, report }: LearningItemContext,
): LearningItem {
  // Puts section and id before each name, so a pronunciation of word w1 is called word, w1,
  // pronunciation. These names end up in ids and tap events: changing them changes what gets
  // recorded.
  const audio = (path: unknown, kind: AudioTapEvent['kind'], ...name: readonly string[]) =>
    readAudio(path, kind, code.toLowerCase(), item.id, ...name);
  // Story examples are filtered after the mapping, so that an empty one still uses up its
  // position. Source and story examples get a list of word places, perhaps empty, while the
  // example gets null: that difference is how LearningExampleRow knows a sentence of the story.
  return {
    id: item.id,
    code,
    headword: item.headword,
    meaning: item.meaning,
    phoneticUk: item.phoneticUk,
    partOfSpeech: item.partOfSpeech,
    formInStory: item.formInStory,
    formRelation: item.formRelation,
    usage: item.usage,
    title: code === 'SENTENCE' ? item.title : null,
    form: code === 'GRAMMAR' ? item.form : null,
    pronunciationAudio: audio(item.pronunciation, 'WORD', 'pronunciation'),
    source: {
      text: item.source,
      segments: parseHighlightedSegments(item.sourceSegments, item.source),
      translation: item.sourceTranslation,
      audio: audio(item.sourceAudio, 'ORIGINAL', 'source-sentence'),
      lookupWords: parseLearningLookupWords(item.sourceLookupWords, item.source, report),
    },
    storyExamples: item.storyExamples
      .map(({ text, translation, ...example }, position) => ({
        text,
        translation,
        segments: parseHighlightedSegments(example.segments, text),
        audio: audio(example.audio, 'ORIGINAL', 'story-example', String(position)),
        lookupWords: parseLearningLookupWords(example.lookupWords, text, report),
      }))
      .filter(({ text }) => text !== null),
    example: {
      text: item.example,
      segments: parseHighlightedSegments(item.exampleSegments, item.example),
      translation: item.exampleTranslation,
      audio: audio(item.exampleAudio, 'EXAMPLE', 'example'),
      lookupWords: null,
    },
    usVariant: Object.values(item.usVariant ?? {}).some((part) => part !== null) ? item.usVariant : null,
  };
}
