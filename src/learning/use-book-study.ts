import { useEffect, useState } from 'react';
import { BookStudy, type BookStudyServices } from '../lessons/book-study';
import { openExercises } from '../practice/kinds';
import { useStore } from '../ui/use-store';

/** How long a story that doesn't come holds up everything else. */
const patience = 1_500;

/** What can be learned from a book. It is fetched once the story is shown; the content is null until then. */
export function useBookStudy(services: BookStudyServices, bookKey: string, storyStands: boolean) {
  const [study] = useState(() => new BookStudy({ ...services, readMore: openExercises }, bookKey));
  useEffect(() => study.content.follow(), [study]);
  useEffect(() => {
    const timer = setTimeout(() => study.open(), storyStands ? 0 : patience);
    return () => clearTimeout(timer);
  }, [study, storyStands]);
  return [study, useStore(study.content.state, ({ content }) => content)] as const;
}
