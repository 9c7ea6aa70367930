import { useEffect, useRef } from 'react';
import type { ListPage, MorePages } from '../base/more-pages';
import { describeErrorForUser } from '../foundation/api-errors';
import styles from './more-pages-view.module.css';
import { NoticeStrip } from './notice-strip';
import { Spinner } from './spinner';
import { useLoaded } from './use-loaded';
import { useStore } from './use-store';

interface MorePagesViewProps {
  readonly pages: MorePages<ListPage<unknown>>;
  /** Describes a failure where the usual words aren't enough. */
  readonly describe?: (failure: unknown) => string;
}

/** Stands below a list and brings its next page when the user comes near. */
export function MorePagesView({ pages, describe = describeErrorForUser }: MorePagesViewProps) {
  const near = useRef<HTMLSpanElement>(null);
  const next = useStore(pages.list.state, ({ content, loading }) => (loading ? null : (content?.next ?? null)));
  const { failure, loading } = useLoaded(pages);
  useEffect(() => {
    if (!near.current) return undefined;
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) void pages.load();
    });
    observer.observe(near.current);
    return () => observer.disconnect();
  }, [pages, next]);
  if (next === null) return null;
  return (
    <div className={styles.end}>
      <span ref={near} className={styles.near} />
      {failure === null ? (
        loading && <Spinner />
      ) : (
        <NoticeStrip messages={[describe(failure)]} busy={loading} onRetry={() => void pages.load()} />
      )}
    </div>
  );
}
