import { anyObject, isJsonObject, list, looseText, textIfAny, type JsonObject } from '../base/json';
import type { AudioTapEvent } from '../audio/audio-activity';
import type { LearningAudioRef } from '../audio/learning-voice';
import type { HighlightedSegment, WordToken } from '../ui/word-tokens';
import { parseHighlightedSegments } from '../words/highlighted-segments';
import type { ReadLearningAudio } from './learning-audio';
import { readLookupWords } from './lookup-words';

/** What a book teaches, in the order in which it is shown. */
export const learningSectionCodes = ['WORD', 'PHRASE', 'SENTENCE', 'GRAMMAR'] as const;

export type LearningSectionCode = (typeof learningSectionCodes)[number];

export interface LearningSection {
  readonly code: LearningSectionCode;
  readonly items: readonly LearningItem[];
}

/** A sentence of English with its sound. */
export interface LearningSentence {
  readonly text: string | null;
  readonly segments: readonly HighlightedSegment[];
  readonly translation: string | null;
  readonly audio: LearningAudioRef | null;
  /** For a sentence of the story: those of its words whose places in the book are known. Null for any other. */
  readonly lookupWords: readonly WordToken<string>[] | null;
}

export interface LearningUsVariant {
  readonly usSpelling: string | null;
  readonly usPhonetic: string | null;
  readonly note: string | null;
}

export interface LearningItem {
  readonly id: string;
  readonly code: LearningSectionCode;
  readonly headword: string | null;
  /** What a sentence pattern is for, in a few words. */
  readonly title: string | null;
  readonly meaning: string | null;
  readonly phoneticUk: string | null;
  readonly partOfSpeech: string | null;
  readonly formInStory: string | null;
  /** How that form comes from the headword. */
  readonly formRelation: string | null;
  readonly pronunciationAudio: LearningAudioRef | null;
  /** Where the story has it. */
  readonly source: LearningSentence;
  readonly storyExamples: readonly LearningSentence[];
  /** A sentence that isn't in the book. */
  readonly example: LearningSentence;
  /** How a grammar point is built. */
  readonly form: string | null;
  readonly usage: string | null;
  readonly usVariant: LearningUsVariant | null;
}

const sectionKeys: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'vocabulary',
  PHRASE: 'phrases',
  SENTENCE: 'sentence_patterns',
  GRAMMAR: 'grammar',
};

const headwordKeys: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'word',
  PHRASE: 'phrase',
  SENTENCE: 'pattern',
  GRAMMAR: 'title',
};

export interface LearningItemContext {
  readonly readAudio: ReadLearningAudio;
  readonly report: (error: unknown, context: string) => void;
}

/** Sections without items are left out. */
export function parseLearningSections(
  { learning_sections: sections }: JsonObject,
  context: LearningItemContext,
): readonly LearningSection[] {
  if (!isJsonObject(sections)) return [];
  return learningSectionCodes.flatMap((code) => {
    const section = sections[sectionKeys[code]];
    if (!isJsonObject(section) || !Array.isArray(section.items)) return [];
    const items = list(anyObject)(section.items, sectionKeys[code])
      .map((item) => parseLearningItem(item, code, context))
      .filter(({ id }) => id !== '');
    return items.length > 0 ? [{ code, items }] : [];
  });
}

function parseLearningItem(item: JsonObject, code: LearningSectionCode, context: LearningItemContext): LearningItem {
  const id = looseText(item.learning_id);
  const own = (key: string) => textIfAny(item[key]);
  const audio = (path: unknown, kind: AudioTapEvent['kind'], ...name: readonly string[]) =>
    context.readAudio(path, kind, code.toLowerCase(), id, ...name);
  const storyExamples = Array.isArray(item.story_examples) ? list(anyObject)(item.story_examples, 'story_examples') : [];
  return {
    id,
    code,
    headword: own(headwordKeys[code]),
    title: code === 'SENTENCE' ? own('title') : null,
    meaning: own('meaning'),
    phoneticUk: own('phonetic_uk'),
    partOfSpeech: own('part_of_speech'),
    formInStory: own('form_in_story'),
    formRelation: own('form_relation'),
    pronunciationAudio: audio(item.pronunciation_audio_path, 'WORD', 'pronunciation'),
    source: {
      text: own('source_sentence_en'),
      segments: parseHighlightedSegments(item.source_sentence_en_segments, own('source_sentence_en')),
      translation: own('source_translation'),
      audio: audio(item.source_sentence_audio_path, 'ORIGINAL', 'source-sentence'),
      lookupWords: readLookupWords(item.source_sentence_lookup_words, own('source_sentence_en'), context.report),
    },
    storyExamples: storyExamples
      .map((example, position) => ({
        text: textIfAny(example.text_en),
        segments: parseHighlightedSegments(example.text_en_segments, textIfAny(example.text_en)),
        translation: textIfAny(example.translation),
        audio: audio(example.audio_path, 'ORIGINAL', 'story-example', String(position)),
        lookupWords: readLookupWords(example.source_sentence_lookup_words, textIfAny(example.text_en), context.report),
      }))
      .filter(({ text }) => text !== null),
    example: {
      text: own('example_en'),
      segments: parseHighlightedSegments(item.example_en_segments, own('example_en')),
      translation: own('example'),
      audio: audio(item.example_audio_path, 'EXAMPLE', 'example'),
      lookupWords: null,
    },
    form: code === 'GRAMMAR' ? own('form') : null,
    usage: own(code === 'SENTENCE' ? 'use' : 'rule'),
    usVariant: parseLearningUsVariant(item.us_variant),
  };
}

function parseLearningUsVariant(value: unknown): LearningUsVariant | null {
  if (!isJsonObject(value)) return null;
  const variant = { usSpelling: textIfAny(value.spelling), usPhonetic: textIfAny(value.phonetic), note: textIfAny(value.note) };
  return Object.values(variant).some((part) => part !== null) ? variant : null;
}
