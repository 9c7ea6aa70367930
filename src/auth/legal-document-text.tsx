import { useCallback } from 'react';
import type { ServiceRegion } from '../foundation/region';
import { MarkdownView } from '../ui/markdown-view';
import { useDocumentLinks, type OpenExternally } from './document-links';
import { legalDocumentLanguages, loadLegalDocument, type LegalDocument } from './legal-documents';
import { LoadedText } from './loaded-text';

interface LegalDocumentTextProps {
  readonly region: ServiceRegion;
  readonly document: LegalDocument;
  readonly openExternally: OpenExternally;
}

/** A document of ours, in the language in which it was written. */
export function LegalDocumentText({ region, document, openExternally }: LegalDocumentTextProps) {
  const load = useCallback(() => loadLegalDocument(region, document), [region, document]);
  const openLink = useDocumentLinks(openExternally);
  return (
    <LoadedText load={load}>
      {(markdown) => (
        <article lang={legalDocumentLanguages[region]}>
          <MarkdownView text={markdown} onOpenLink={openLink} />
        </article>
      )}
    </LoadedText>
  );
}
