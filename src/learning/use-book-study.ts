import { useEffect, useState } from 'react';
import { BookStudy, type BookLearningContent, type BookStudyServices } from '../lessons/book-study';
import { useStore } from '../ui/use-store';

/** How long a story that doesn't come holds up everything else. */
const patience = 1_500;

/** What can be learned from a book. It is fetched once the story is shown; the content is null until then. */
export function useBookStudy<More>(
  services: Omit<BookStudyServices, 'readMore'>,
  readMore: BookStudyServices<More>['readMore'],
  bookKey: string,
  storyStands: boolean,
): readonly [BookStudy<More>, BookLearningContent<More> | null] {
  const [study] = useState(() => new BookStudy({ ...services, readMore }, bookKey));
  useEffect(() => study.content.follow(), [study]);
  useEffect(() => {
    const timer = setTimeout(() => study.open(), storyStands ? 0 : patience);
    return () => clearTimeout(timer);
  }, [study, storyStands]);
  return [study, useStore(study.content.state, ({ content }) => content)];
}
