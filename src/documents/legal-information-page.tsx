import type { ReactNode } from 'react';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { Card } from '../ui/card';
import { ListCard, ListRow } from '../ui/list-row';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { AppFilingFooter, appFiling } from './app-filing-footer';
import type { OpenExternally } from './document-links';
import { legalDocumentTitle } from './legal-documents';

const { useText } = textsOf('documents');

interface LegalInformationPageProps {
  readonly region: ServiceRegion;
  readonly openExternally: OpenExternally;
  /** Shown below the documents, for example the version of the app. */
  readonly children?: ReactNode;
}

export function LegalInformationPage({ region, openExternally, children }: LegalInformationPageProps) {
  const text = useText();
  const pages = usePages();
  return (
    <PageFrame title={text.compliance.privacyAndPolicies}>
      <ListCard>
        <ListRow
          icon="document"
          title={legalDocumentTitle(region, 'terms', text)}
          note={text.documents.termsNote}
          onClick={() => void pages.push('terms')}
        />
        <ListRow
          icon="shield"
          title={legalDocumentTitle(region, 'privacy', text)}
          note={text.documents.privacyNote}
          onClick={() => void pages.push('privacy')}
        />
      </ListCard>
      {children && <Card>{children}</Card>}
      {region === 'CN' && <AppFilingFooter filing={appFiling} openExternally={openExternally} />}
    </PageFrame>
  );
}
