import { useState } from 'react';
import type { OpenExternally } from '../documents/document-links';
import { LegalDocumentText } from '../documents/legal-document-text';
import { legalDocumentTitle, type FennostradaLegalDocument } from '../documents/legal-documents';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';

const { useText } = textsOf('documents');

interface LegalDocumentSheetProps {
  readonly region: ServiceRegion;
  /** Null while none is read. */
  readonly document: FennostradaLegalDocument | null;
  readonly onClose: () => void;
  readonly openExternally: OpenExternally;
}

/** A document for a guardian who reads it before agreeing. */
export function LegalDocumentSheet({ region, document, onClose, openExternally }: LegalDocumentSheetProps) {
  const text = useText();
  // What it shows stays until it has slid away.
  const [shown, setShown] = useState<FennostradaLegalDocument>('terms');
  if (document && document !== shown) setShown(document);
  return (
    <BottomSheet open={document !== null} onClose={onClose} title={legalDocumentTitle(region, shown, text)}>
      <LegalDocumentText region={region} document={shown} openExternally={openExternally} />
    </BottomSheet>
  );
}
