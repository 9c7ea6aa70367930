import type { ServiceRegion } from '../foundation/region';
import type { Texts } from '../l10n/texts';

export type FennostradaLegalDocument = 'terms' | 'privacy';

export function legalDocumentTitle(region: ServiceRegion, document: FennostradaLegalDocument, text: Texts<'documents'>): string {
  const titles = text.documents;
  if (region === 'CN') return document === 'terms' ? titles.termsOfServiceChinese : titles.privacyPolicyChinese;
  return titles.inEnglish({ title: document === 'terms' ? titles.termsOfService : titles.privacyPolicy });
}
