import type { ServiceRegion } from '../foundation/region';
import { useLoader } from '../ui/use-loader';
import { useDocumentLinks, type OpenExternally } from './document-links';
import { DocumentView } from './document-view';
import { legalDocumentLanguages, legalDocuments, type FennostradaLegalDocument } from './legal-documents';
import { MarkdownView } from './markdown-view';

export interface LegalDocumentProps {
  readonly region: ServiceRegion;
  readonly document: FennostradaLegalDocument;
  readonly openExternally: OpenExternally;
}

/** A document of ours, in the language in which it was written. */
export function LegalDocumentText({ region, document, openExternally }: LegalDocumentProps) {
  const loader = useLoader(legalDocuments[region][document]);
  const openLink = useDocumentLinks(openExternally);
  return (
    <DocumentView document={loader}>
      {({ text }) => (
        <article lang={legalDocumentLanguages[region]}>
          <MarkdownView text={text} onOpenLink={openLink} />
        </article>
      )}
    </DocumentView>
  );
}
