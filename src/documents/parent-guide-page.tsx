import { useCallback } from 'react';
import type { ApiRequests } from '../foundation/api';
import { textsOf } from '../l10n/use-text';
import { EmptyStateView } from '../ui/state-views';
import type { OpenExternally } from './document-links';
import { fetchGuideDocument, GuideLanguageError } from './guide-document';
import { MarkdownDocumentPage } from './markdown-document-page';

const { useText } = textsOf('documents');

interface ParentGuidePageProps {
  readonly api: ApiRequests;
  readonly openExternally: OpenExternally;
}

/** How guardian and child use the app together. */
export function ParentGuidePage({ api, openExternally }: ParentGuidePageProps) {
  const { documents, locale } = useText();
  const load = useCallback(() => fetchGuideDocument(api, locale), [api, locale]);
  return (
    <MarkdownDocumentPage
      title={documents.parentGuide}
      load={load}
      describe={() => documents.loadParentGuideFailed}
      // A retry would bring the same language.
      failed={(error) =>
        error instanceof GuideLanguageError ? (
          <EmptyStateView icon="document" message={documents.parentGuideNotInLanguage} />
        ) : null
      }
      openExternally={openExternally}
    />
  );
}
