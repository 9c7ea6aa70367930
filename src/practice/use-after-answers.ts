import { useCallback, useEffect, useState } from 'react';
import { Loader } from '../base/loader';
import { useStore } from '../ui/use-store';
import type { BookExercises } from './book-exercises';

/** For what would give solutions away. It can be opened, and is fetched, once all questions about it are answered. */
export function useAfterAnswers<T>(
  exercises: BookExercises,
  questions: readonly { readonly id: string }[],
  ask: () => Promise<T>,
  /** Whether it was open when the child last saw it. */
  wasOpen = false,
) {
  const [loader] = useState(() => new Loader(ask));
  const [open, setOpen] = useState(wasOpen);
  useEffect(() => {
    if (wasOpen && loader.state.get().content === null) void loader.load();
  }, [loader, wasOpen]);
  const { content, failure, loading } = useStore(loader.state);
  // Without the history only the service knows.
  const remaining = useStore(exercises.history.state, ({ content: history }) =>
    history ? questions.filter(({ id }) => !history.attempts.has(id)).length : 0,
  );
  const show = () => {
    setOpen(true);
    if (content === null) void loader.load();
  };
  const hide = useCallback(() => setOpen(false), []);
  return { remaining, loading, failure, shown: open ? content : null, show, hide };
}
