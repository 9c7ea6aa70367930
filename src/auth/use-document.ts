import { useEffect, useState } from 'react';

export interface MarkdownDocument {
  readonly text: string;
  /** The pictures that may be loaded with it. */
  readonly images?: ReadonlySet<string>;
}

/** Give the same function for the same document. */
export type LoadDocument = () => Promise<MarkdownDocument>;

export type DocumentState =
  | { readonly kind: 'loading' }
  | { readonly kind: 'loaded'; readonly document: MarkdownDocument }
  | { readonly kind: 'failed'; readonly error: unknown };

const loading: DocumentState = { kind: 'loading' };

/** Loads a document, and again when `reload` is called. A late answer never takes the place of a newer one. */
export function useDocument(load: LoadDocument): readonly [state: DocumentState, reload: () => void] {
  const [attempt, setAttempt] = useState({ load });
  const [answer, setAnswer] = useState<{ readonly to: object; readonly state: DocumentState } | null>(null);
  if (attempt.load !== load) setAttempt({ load });

  const answered = answer?.to === attempt;

  useEffect(() => {
    // A page that is shown again has its document already.
    if (answered) return;
    let over = false;
    const show = (state: DocumentState) => over || setAnswer({ to: attempt, state });
    attempt.load().then(
      (document) => show({ kind: 'loaded', document }),
      (error: unknown) => show({ kind: 'failed', error }),
    );
    return () => {
      over = true;
    };
  }, [attempt, answered]);

  return [answered ? answer.state : loading, () => setAttempt({ load })];
}
