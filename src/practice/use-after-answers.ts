import { useCallback, useEffect, useState } from 'react';
import { Loader } from '../base/loader';
import { useStore } from '../ui/use-store';
import { useCurrentBook } from './current-book';

/** For what would give solutions away. It can be opened, and is fetched, once all questions about it are answered. */
export function useAfterAnswers<T>(
  questions: readonly { readonly id: string }[],
  ask: () => Promise<T>,
  /** Whether it was open when the child last saw it. */
  wasOpen = false,
) {
  const { exercises } = useCurrentBook();
  const [loader] = useState(() => new Loader(ask));
  const [open, setOpen] = useState(wasOpen);
  const { content, failure, loading } = useStore(loader.state);
  const { content: history } = useStore(exercises.history.state);
  const remaining = questions.filter(({ id }) => !exercises.lastAnswer(id)).length;
  const forgetFailure = useCallback(() => {
    if (loader.state.get().failure !== null) loader.clear();
  }, [loader]);
  // The service may have refused for want of the very answer that has come.
  useEffect(forgetFailure, [forgetFailure, history]);
  const opensAgain = wasOpen && remaining === 0;
  useEffect(() => {
    if (opensAgain && loader.state.get().content === null) void loader.load();
  }, [loader, opensAgain]);
  const show = () => {
    setOpen(true);
    forgetFailure();
    if (content === null) void loader.load();
  };
  const hide = useCallback(() => setOpen(false), []);
  return { remaining, loading, failure, shown: open ? content : null, show, hide };
}
