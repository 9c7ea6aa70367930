import type { ServiceRegion } from '../foundation/region';
import { useDocumentLinks, type OpenExternally } from './document-links';
import type { FennostradaLegalDocument } from './legal-documents';
import { legalTexts } from './legal-texts';
import { MarkdownView } from './markdown-view';

export interface LegalDocumentProps {
  readonly region: ServiceRegion;
  readonly document: FennostradaLegalDocument;
  readonly openExternally: OpenExternally;
}

/** A document of ours, in the language in which it was written. */
export function LegalDocumentText({ region, document, openExternally }: LegalDocumentProps) {
  const openLink = useDocumentLinks(openExternally);
  const { language, [document]: text } = legalTexts[region];
  return (
    <article lang={language}>
      <MarkdownView text={text} onOpenLink={openLink} />
    </article>
  );
}
