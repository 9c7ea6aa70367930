import type { ReactNode } from 'react';
import type { Loader } from '../base/loader';
import { describeErrorForUser } from '../foundation/api-errors';
import { NoticeStrip } from './notice-strip';
import { LoadingView } from './spinner';
import { RetryMessageView } from './state-views';
import { useLoaded } from './use-loaded';

export interface LoadViewProps<T> {
  readonly loader: Pick<Loader<T>, 'state' | 'load' | 'reload'>;
  /** Stands where the content will be. */
  readonly waiting?: ReactNode;
  /** Stands above the reason when nothing could be loaded, for a page that shows nothing else. */
  readonly title?: string;
  /** Describes a failure where the usual words aren't enough. */
  readonly describe?: ((failure: unknown) => string) | undefined;
  /** Takes the place of message and button when nothing can be shown; null for a failure that is like any other. */
  readonly failed?: (failure: unknown) => ReactNode;
  readonly children: (content: T) => ReactNode;
}

/**
 * Something that is being loaded: first its skeleton, then itself, or why it didn't come and a button to try again. When
 * it is there and only loading it again failed, it stays and a quiet line says so. After a failure it is asked for again by
 * itself when the connection is back.
 */
export function LoadView<T>({
  loader,
  waiting = <LoadingView />,
  title,
  describe = describeErrorForUser,
  failed,
  children,
}: LoadViewProps<T>) {
  const { content, failure, loading } = useLoaded(loader);
  const retry = () => void loader.reload();
  if (content !== null) {
    return (
      <>
        {failure !== null && <NoticeStrip messages={[describe(failure)]} busy={loading} onRetry={retry} />}
        {children(content)}
      </>
    );
  }
  if (failure === null) return waiting;
  return failed?.(failure) ?? <RetryMessageView title={title} message={describe(failure)} busy={loading} onRetry={retry} />;
}
