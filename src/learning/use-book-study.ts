import { useEffect, useState } from 'react';
import { useStore } from '../ui/use-store';
import { BookStudy, type BookStudyServices, type BookStudyState } from './book-study';

/** How long the story has the connection to itself. */
const patience = 1_500;

/** What can be learned from a book: fetched when the story stands there, or else after a while. */
export function useBookStudy(services: BookStudyServices, bookKey: string): readonly [BookStudy, BookStudyState] {
  const [study] = useState(() => new BookStudy(services, bookKey));
  useEffect(() => study.follow(), [study]);
  useEffect(() => {
    const timer = setTimeout(() => study.open(), patience);
    return () => clearTimeout(timer);
  }, [study]);
  return [study, useStore(study.state)];
}
