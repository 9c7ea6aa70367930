import { FormatError } from '../base/errors';
import type { JsonObject } from '../base/json';
import { laterPage } from '../ui/later-page';
import { matchingQuestions, storyGapQuestions } from './choice/content';
import { kind, type ExerciseKind, type OpenExercise, type ReadingTools } from './exercise-kind';

const QuestionsPage = laterPage(async () => (await import('./questions-page')).QuestionsPage, 'practice');

const ids = (questions: readonly { readonly id: string }[]) => questions.map(({ id }) => id);

/** All exercises of the app, in the order in which a book shows them. A new one is a folder and a line here. */
export const exerciseKinds: readonly ExerciseKind[] = [
  kind({
    id: 'word-match',
    module: 'WORD_MATCH',
    group: 'words',
    icon: 'puzzle',
    tone: 'teal',
    counts: 'words',
    tells: 'passed',
    read: matchingQuestions,
    exerciseIds: ids,
    Page: QuestionsPage,
  }),
  kind({
    id: 'story-gap',
    module: 'STORY_GAP',
    group: 'words',
    icon: 'edit',
    tone: 'sun',
    counts: 'words',
    tells: 'passed',
    read: storyGapQuestions,
    exerciseIds: ids,
    Page: QuestionsPage,
  }),
];

/** What a book has to play with. */
export function openExercises(document: JsonObject, tools: ReadingTools): readonly OpenExercise[] {
  const found = exerciseKinds.flatMap((candidate) => candidate.open(document, tools) ?? []);
  const all = found.flatMap(({ exerciseIds }) => exerciseIds);
  if (new Set(all).size !== all.length) throw new FormatError('练习数据包含无效或重复题目');
  return found;
}
