import type { ReactNode } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { useText } from '../l10n/use-text';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';
import { RetryMessageView } from '../ui/state-views';
import type { DocumentState, MarkdownDocument } from './use-document';

interface DocumentViewProps {
  readonly state: DocumentState;
  readonly onRetry: () => void;
  /** What to say of a failure, where the usual words aren't enough. */
  readonly describeError?: ((error: unknown) => string) | undefined;
  readonly children: (document: MarkdownDocument) => ReactNode;
}

/** Shows lines where a document will stand, then the document, or why it didn't come. */
export function DocumentView({ state, onRetry, describeError, children }: DocumentViewProps) {
  const { compliance, shell } = useText();
  switch (state.kind) {
    case 'loading':
      return (
        <>
          <SpokenOnly>{shell.loading}</SpokenOnly>
          <Skeleton lines={12} />
        </>
      );
    case 'loaded':
      return children(state.document);
    case 'failed': {
      const message = describeError?.(state.error) ?? compliance.loadFailed({ error: describeErrorForUser(state.error) });
      return <RetryMessageView message={message} onRetry={onRetry} />;
    }
  }
}
