import type { Core } from '../foundation/core';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';

const LegalDocumentPage = laterPage(async () => (await import('./legal-document-screen')).LegalDocumentScreen, 'documents');
const ParentGuidePage = laterPage(async () => (await import('./parent-guide-page')).ParentGuidePage, 'documents');

export function openDocuments({ api, region, platform }: Core): Room {
  const { openExternally } = platform.links;
  return {
    pages: {
      terms: page(LegalDocumentPage, () => ({ region, document: 'terms' as const, openExternally }), { for: 'everybody' }),
      privacy: page(LegalDocumentPage, () => ({ region, document: 'privacy' as const, openExternally }), { for: 'everybody' }),
      parentGuide: page(ParentGuidePage, () => ({ api, openExternally })),
    },
  };
}
