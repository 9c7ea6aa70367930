/*
 * Turns a region and a kind of document into an article drawn from Markdown, and passes the links
 * in it to a handler built from openExternally.
 */
import type { ServiceRegion } from '../foundation/region';
import { MarkdownView } from '../ui/markdown-view';
import { useDocumentLinks, type OpenExternally } from './document-links';
import { DocumentView } from './document-view';
import { legalDocumentLanguages, legalDocuments, type LegalDocument } from './legal-documents';
import { useDocument } from './use-document';

export interface LegalDocumentProps {
  readonly region: ServiceRegion;
  readonly document: LegalDocument;
  readonly openExternally: OpenExternally;
}

/** A document of ours, in the language in which it was written. */
export function LegalDocumentText({ region, document, openExternally }: LegalDocumentProps) {
  const [state, reload] = useDocument(legalDocuments[region][document]);
  const openLink = useDocumentLinks(openExternally);
  // The lang attribute follows the region, not the language of the app: CN gives zh-CN, so
  // browsers and screen readers treat the text as Chinese under any interface language.
  return (
    <DocumentView state={state} onRetry={reload}>
      {({ text }) => (
        <article lang={legalDocumentLanguages[region]}>
          <MarkdownView text={text} onOpenLink={openLink} />
        </article>
      )}
    </DocumentView>
  );
}
