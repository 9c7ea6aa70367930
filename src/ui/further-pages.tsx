import { useEffect, useRef } from 'react';
import type { ListPage, PagedLoader } from '../base/paged-loader';
import { describeErrorForUser } from '../foundation/api-errors';
import styles from './further-pages.module.css';
import { NoticeStrip } from './notice-strip';
import { Spinner } from './spinner';
import { useStore } from './use-store';

/** Stands below a list and brings its next page when somebody comes near. */
export function FurtherPages({ list }: { readonly list: PagedLoader<ListPage<unknown>> }) {
  const near = useRef<HTMLSpanElement>(null);
  const next = useStore(list.state, ({ content, loading }) => (loading ? null : (content?.next ?? null)));
  const { failure, loading } = useStore(list.more.state);
  useEffect(() => {
    if (!near.current) return undefined;
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) void list.more.load();
    });
    observer.observe(near.current);
    return () => observer.disconnect();
  }, [list, next]);
  if (next === null) return null;
  return (
    <div className={styles.end}>
      <span ref={near} className={styles.near} />
      {failure === null ? (
        loading && <Spinner />
      ) : (
        <NoticeStrip messages={[describeErrorForUser(failure)]} busy={loading} onRetry={() => void list.more.load()} />
      )}
    </div>
  );
}
