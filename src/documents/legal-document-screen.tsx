import { textsOf } from '../l10n/use-text';
import { PageFrame } from '../ui/page-frame';
import { LegalDocumentText, type LegalDocumentProps } from './legal-document-text';
import { legalDocumentTitle } from './legal-documents';

const { useText } = textsOf('documents');

/** The terms or the privacy policy. Users can read them without signing in. */
export function LegalDocumentScreen(props: LegalDocumentProps) {
  const text = useText();
  return (
    <PageFrame title={legalDocumentTitle(props.region, props.document, text)}>
      <LegalDocumentText {...props} />
    </PageFrame>
  );
}
