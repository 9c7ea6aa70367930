/*
 * Runs a load function from an effect and shows a skeleton, the loaded text or a message with a
 * retry. The identity of the function stands for the text, so callers must keep it stable: a new
 * one on each render loads again each time.
 */
import { useEffect, useState, type ReactNode } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { useText } from '../l10n/use-text';
import { Skeleton } from '../ui/skeleton';
import { RetryMessageView } from '../ui/state-views';

interface LoadedTextProps {
  /** Another function is another text. */
  readonly load: () => Promise<string>;
  readonly describeError?: (error: unknown) => string;
  readonly children: (text: string) => ReactNode;
}

/** Shows lines where a long text will stand, then the text, or why it didn't come. */
export function LoadedText({ load, describeError = describeErrorForUser, children }: LoadedTextProps) {
  const messages = useText();
  const [attempt, setAttempt] = useState(0);
  // Keeps the function that gave the answer. After load changes, the old answer no longer matches
  // and the skeleton returns at once.
  const [answer, setAnswer] = useState<{ readonly of: typeof load; readonly text?: string; readonly error?: unknown } | null>(null);

  useEffect(() => {
    let over = false;
    // An answer that arrives after unmounting or after a newer load is dropped.
    load().then(
      (text) => over || setAnswer({ of: load, text }),
      (error: unknown) => over || setAnswer({ of: load, error }),
    );
    return () => {
      over = true;
    };
  }, [load, attempt]);

  if (answer?.of !== load) return <Skeleton lines={12} />;
  if (answer.text !== undefined) return children(answer.text);
  const retry = () => {
    setAnswer(null);
    setAttempt(attempt + 1);
  };
  return <RetryMessageView message={messages.compliance.loadFailed({ error: describeError(answer.error) })} onRetry={retry} />;
}
