import type { OpenExternally } from '../auth/document-links';
import { LegalInformationPage } from '../auth/legal-information-page';
import { AppInfoBlock, type AppInfo } from './app-info-block';

/** The documents, and which app this is. */
export function LegalPage({ openExternally, ...app }: AppInfo & { readonly openExternally: OpenExternally }) {
  return (
    <LegalInformationPage region={app.region} openExternally={openExternally}>
      <AppInfoBlock {...app} />
    </LegalInformationPage>
  );
}
