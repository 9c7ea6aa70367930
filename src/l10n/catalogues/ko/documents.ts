/*
 * Holds the Korean wording for privacy consent and for the pages that show legal documents. The
 * type omits the English `documents` group, so only `compliance` is given.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: Omit<DocumentTexts, 'documents'> = {
  compliance: {
    privacyNotice: '개인정보 안내',
    welcomeNote: ({ app }) =>
      `${app}에 오신 것을 환영합니다. 저희는 개인정보와 사생활 보호를 소중히 여깁니다. 서비스를 이용하기 전에 다음 문서를 읽고 개인정보를 어떻게 수집, 이용, 보관, 공유하는지 확인해 주세요.`,
    userAgreement: '이용약관',
    and: ' 및 ',
    privacyPolicy: '개인정보 처리방침',
    // The object particle is 을 after a consonant and 를 after a vowel. As the label is not known
    // here, the text shows both.
    agreeByTapping: ({ button }) => `‘${button}’을(를) 누르면 위 내용을 읽고 동의한 것으로 봅니다.`,
    disagree: '동의 안 함',
    agreeAndContinue: '동의하고 계속',
    saving: '선택을 저장하는 중...',
    saveFailed: '개인정보 선택을 저장하지 못했습니다. 다시 시도해 주세요.',
    notAgreed: '개인정보 처리방침에 동의하지 않았습니다',
    notAgreedNote: '동의하기 전에는 앱의 일반 기능이 열리지 않으며, 개인정보 동의가 필요한 서비스도 시작되지 않습니다.',
    reviewAgain: '확인하고 다시 선택',
    privacyAndPolicies: '개인정보 및 정책',
    // The particle 에 has one form after any ending, so any title fits.
    aboutDocument: ({ document }) => `${document}에 대한 정보`,
    contents: '목차',
    reload: '다시 불러오기',
    backToTop: '맨 위로',
    loadFailed: ({ error }) => `불러오지 못했습니다: ${error}`,
    unsafeLink: '링크가 안전하지 않거나 올바르지 않습니다',
    openLinkFailed: '링크를 열지 못했습니다',
    filingNumber: '앱 등록 번호',
    labelAndValue: ({ label, value }) => `${label}: ${value}`,
    invalidFilingAddress: '등록 시스템 주소가 올바르지 않습니다',
    openFilingSystemFailed: '등록 시스템 웹사이트를 열지 못했습니다',
  },
};
