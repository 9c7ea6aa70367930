import type { ServiceRegion } from '../foundation/region';
import type { FennostradaLegalDocument } from './legal-documents';
import privacyGlobal from './texts/privacy.en.md?raw';
import privacyChina from './texts/privacy.zh-CN.md?raw';
import termsGlobal from './texts/terms.en.md?raw';
import termsChina from './texts/terms.zh-CN.md?raw';

interface LegalTexts extends Readonly<Record<FennostradaLegalDocument, string>> {
  /** Each region's documents exist in one. */
  readonly language: string;
}

/**
 * In the script itself, because they must be there without a connection, too. When their content changes, raise
 * `currentPolicyVersions`: guardians are then asked again.
 */
export const legalTexts: Readonly<Record<ServiceRegion, LegalTexts>> = {
  CN: { language: 'zh-Hans', terms: termsChina, privacy: privacyChina },
  GLOBAL: { language: 'en', terms: termsGlobal, privacy: privacyGlobal },
};
