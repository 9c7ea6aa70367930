import { useEffect, useState } from 'react';
import { BookStudy, type BookStudyServices } from '../lessons/book-study';
import { openExercises } from '../practice/kinds';
import { useStore } from '../ui/use-store';

/** For so long everything else waits for a story that doesn't come. */
const storyWaitMs = 1_500;

/** What can be learned from a book. It is fetched once the story is shown; the content is null until then. */
export function useBookStudy(services: BookStudyServices, bookKey: string, storyStands: boolean) {
  const [study] = useState(() => new BookStudy({ ...services, readMore: openExercises }, bookKey));
  useEffect(() => study.content.follow(), [study]);
  useEffect(() => {
    const timer = setTimeout(() => study.open(), storyStands ? 0 : storyWaitMs);
    return () => clearTimeout(timer);
  }, [study, storyStands]);
  return [study, useStore(study.content.state, ({ content }) => content)] as const;
}
