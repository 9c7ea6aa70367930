import type { ReactNode } from 'react';
import type { Loader } from '../base/loader';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { LoadView } from '../ui/load-view';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';

const { useText } = textsOf('documents');

export interface MarkdownDocument {
  readonly text: string;
  /** The pictures that may be loaded with it. */
  readonly images?: ReadonlySet<string>;
}

interface DocumentViewProps {
  readonly document: Loader<MarkdownDocument>;
  /** What to say of a failure, where the usual words aren't enough. */
  readonly describeError?: ((error: unknown) => string) | undefined;
  readonly children: (document: MarkdownDocument) => ReactNode;
}

/** Shows lines where a document will stand, then the document, or why it didn't come. */
export function DocumentView({ document, describeError, children }: DocumentViewProps) {
  const { compliance, shell } = useText();
  return (
    <LoadView
      loader={document}
      waiting={
        <>
          <SpokenOnly>{shell.loading}</SpokenOnly>
          <Skeleton lines={12} />
        </>
      }
      describe={describeError ?? ((error) => compliance.loadFailed({ error: describeErrorForUser(error) }))}
    >
      {children}
    </LoadView>
  );
}
