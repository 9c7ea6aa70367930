import type { ServiceRegion } from '../foundation/region';
import type { Texts } from '../l10n/texts';

export type LegalDocument = 'terms' | 'privacy';

/** Each region's documents exist in one language. Whoever changes what they say raises `currentPolicyVersions`. */
export const legalDocumentLanguages: Readonly<Record<ServiceRegion, string>> = { CN: 'zh-CN', GLOBAL: 'en' };

const documents: Readonly<Record<ServiceRegion, Readonly<Record<LegalDocument, () => Promise<{ readonly default: string }>>>>> = {
  CN: {
    terms: () => import('./documents/terms.zh-CN.md?raw'),
    privacy: () => import('./documents/privacy.zh-CN.md?raw'),
  },
  GLOBAL: {
    terms: () => import('./documents/terms.en.md?raw'),
    privacy: () => import('./documents/privacy.en.md?raw'),
  },
};

/** The Markdown of a document. It is part of the app: reading it asks no service for anything. */
export async function loadLegalDocument(region: ServiceRegion, document: LegalDocument): Promise<string> {
  return (await documents[region][document]()).default;
}

export function legalDocumentTitle(region: ServiceRegion, document: LegalDocument, text: Texts): string {
  // The titles of the main texts tell readers of other languages that the document is in Chinese.
  const { termsOfService, privacyPolicy } = region === 'CN' ? text.signIn : text.authUi;
  return document === 'terms' ? termsOfService : privacyPolicy;
}
