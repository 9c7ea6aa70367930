import { useCallback } from 'react';
import { fetchGuideDocument, GuideLanguageError } from '../auth/guide-document';
import type { OpenExternally } from '../auth/document-links';
import { MarkdownDocumentPage } from '../auth/markdown-document-page';
import type { ApiRequests } from '../foundation/api';
import { textsOf } from '../l10n/use-text';

const { useText } = textsOf('account');

interface ParentGuidePageProps {
  readonly api: ApiRequests;
  readonly openExternally: OpenExternally;
}

/** How guardian and child use the app together. */
export function ParentGuidePage({ api, openExternally }: ParentGuidePageProps) {
  const { me, locale } = useText();
  const load = useCallback(() => fetchGuideDocument(api, locale), [api, locale]);
  return (
    <MarkdownDocumentPage
      title={me.parentGuide}
      load={load}
      describeError={(error) => (error instanceof GuideLanguageError ? me.parentGuideNotInLanguage : me.loadParentGuideFailed)}
      openExternally={openExternally}
    />
  );
}
