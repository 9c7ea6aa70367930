import type { ServiceRegion } from '../foundation/region';
import type { Texts } from '../l10n/texts';
import type { MarkdownDocument } from './document-view';

export type FennostradaLegalDocument = 'terms' | 'privacy';

/**
 * Each region's documents exist in one language. When their content changes, raise `currentPolicyVersions`: guardians are
 * then asked again.
 */
export const legalDocumentLanguages: Readonly<Record<ServiceRegion, string>> = { CN: 'zh-CN', GLOBAL: 'en' };

/** The documents are part of the app, so reading them sends no request. */
export const legalDocuments: Readonly<
  Record<ServiceRegion, Readonly<Record<FennostradaLegalDocument, () => Promise<MarkdownDocument>>>>
> = {
  CN: {
    terms: async () => ({ text: (await import('./texts/terms.zh-CN.md?raw')).default }),
    privacy: async () => ({ text: (await import('./texts/privacy.zh-CN.md?raw')).default }),
  },
  GLOBAL: {
    terms: async () => ({ text: (await import('./texts/terms.en.md?raw')).default }),
    privacy: async () => ({ text: (await import('./texts/privacy.en.md?raw')).default }),
  },
};

export function legalDocumentTitle(region: ServiceRegion, document: FennostradaLegalDocument, text: Texts<'documents'>): string {
  const titles = text.documents;
  if (region === 'CN') return document === 'terms' ? titles.termsOfServiceChinese : titles.privacyPolicyChinese;
  return document === 'terms' ? titles.termsOfService : titles.privacyPolicy;
}
