import { LoadView, type LoadViewProps } from '../ui/load-view';
import { ContentLanguageChoiceView, isContentLocaleError } from './content-language-choice-view';
import type { ContentLoader } from './content-loader';

interface ContentLoadViewProps<T> extends LoadViewProps<T> {
  readonly loader: ContentLoader<T>;
}

/** A `LoadView` that offers other languages when the content isn't explained in the chosen one. */
export function ContentLoadView<T>(props: ContentLoadViewProps<T>) {
  const { loader, failed } = props;
  return (
    <LoadView
      {...props}
      failed={(failure) =>
        isContentLocaleError(failure) ? (
          <ContentLanguageChoiceView error={failure} preference={loader.preference} onRetry={() => void loader.load()} />
        ) : (
          failed?.(failure)
        )
      }
    />
  );
}
