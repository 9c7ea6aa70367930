import type { LearningAudioRef } from '../../audio/learning-voice';
import { FormatError } from '../../base/errors';
import { oneOf, orFail, textIfAny, type JsonObject } from '../../base/json';
import type { LearningItemContext } from '../../lessons/learning-items';
import { translatedQuestion, type ChoiceQuestion } from '../choice/content';
import { sectionExercises } from '../practice-exercise';

/** Something to listen to, and what is asked about it. */
export interface ListeningMaterialGroup {
  readonly id: string;
  readonly audio: LearningAudioRef | null;
  readonly questions: readonly ChoiceQuestion[];
  /** The questions about it in all sections of the book. The service gives its text once they are answered. */
  readonly asked: readonly ChoiceQuestion[];
}

const categories = ['word_meaning', 'sentence_meaning', 'scene_comprehension'] as const;

const categoryOf = orFail(oneOf(...categories), '听力题型分类无效');

/** The recordings of one category: none when the book has only others, null when it has nothing to listen to. */
export function recordingsOf(category: (typeof categories)[number]) {
  return (document: JsonObject, { readAudio }: LearningItemContext): readonly ListeningMaterialGroup[] | null => {
    const exercises = sectionExercises(document, 'listening_practice')?.map((exercise) => {
      const { type, audioPath, source } = exercise;
      if (type !== 'single_choice' || !audioPath) throw new FormatError('听力题目缺少音频或不是单选题');
      const recording = textIfAny(source.material_id) ?? audioPath;
      return { category: categoryOf(source.category), recording, audioPath, question: translatedQuestion(exercise) };
    });
    if (!exercises) return null;
    const ofCategory = exercises.filter((exercise) => exercise.category === category);
    return Array.from(new Set(ofCategory.map(({ recording }) => recording)), (id) => {
      const about = ofCategory.filter(({ recording }) => recording === id);
      const questions = about.map(({ question }) => question);
      const asked = exercises.filter(({ recording }) => recording === id).map(({ question }) => question);
      return { id, questions, asked, audio: readAudio(about[0]?.audioPath, 'LISTENING', 'listening', questions[0]?.id ?? '') };
    });
  };
}
