import type { ReactNode } from 'react';
import type { Loader } from '../base/loader';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { LoadView, type LoadViewProps } from '../ui/load-view';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';

const { useText } = textsOf('documents');

export interface MarkdownDocument {
  readonly text: string;
  /** The pictures that may be loaded with it. */
  readonly images?: ReadonlySet<string>;
}

export interface DocumentViewProps extends Pick<LoadViewProps<MarkdownDocument>, 'describe' | 'failed'> {
  readonly document: Loader<MarkdownDocument>;
  readonly children: (document: MarkdownDocument) => ReactNode;
}

/** Shows grey lines while a document loads, then the document or the reason why it didn't come. */
export function DocumentView({ document, describe, failed, children }: DocumentViewProps) {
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
      describe={describe ?? ((error) => compliance.loadFailed({ error: describeErrorForUser(error) }))}
      failed={failed}
    >
      {children}
    </LoadView>
  );
}
