import type { OpenExternally } from '../documents/document-links';
import { LegalInformationPage } from '../documents/legal-information-page';
import { AppInfoBlock, type AppInfo } from './app-info-block';

/** The documents, and which app this is. */
export function LegalPage({ openExternally, ...app }: AppInfo & { readonly openExternally: OpenExternally }) {
  return (
    <LegalInformationPage region={app.region} openExternally={openExternally}>
      <AppInfoBlock {...app} />
    </LegalInformationPage>
  );
}
