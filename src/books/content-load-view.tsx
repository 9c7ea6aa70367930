import { ApiRequestError } from '../foundation/api';
import { LoadView, type LoadViewProps } from '../ui/load-view';
import { NoSuchPageView } from '../ui/state-views';
import { ContentLanguageChoiceView, isContentLocaleError } from './content-language-choice-view';
import type { ContentLoader } from './content-loader';

interface ContentLoadViewProps<T> extends LoadViewProps<T> {
  readonly loader: ContentLoader<T>;
}

/**
 * A `LoadView` that offers other languages when the content isn't explained in the chosen one, and the way to the shelf
 * when there is no such book.
 */
export function ContentLoadView<T>(props: ContentLoadViewProps<T>) {
  const { loader, failed } = props;
  return (
    <LoadView
      {...props}
      failed={(failure) => {
        if (isContentLocaleError(failure)) {
          return <ContentLanguageChoiceView error={failure} preference={loader.preference} onRetry={() => void loader.load()} />;
        }
        const isGone = loader.bookKey !== undefined && failure instanceof ApiRequestError && failure.status === 404;
        return isGone ? <NoSuchPageView /> : failed?.(failure);
      }}
    />
  );
}
