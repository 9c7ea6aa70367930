/**
 * Holds the English wording for legal documents and privacy consent, and is also the pattern for
 * the other languages, since `DocumentTexts` is derived from this object. Renaming an entry or
 * changing a parameter here therefore changes what the translations are checked against.
 */
export const texts = {
  documents: {
    termsOfService: 'Terms of Service',
    termsOfServiceChinese: 'Terms of Service (Chinese)',
    privacyPolicy: 'Privacy Policy',
    privacyPolicyChinese: 'Privacy Policy (Chinese)',
    // Gives the title back unchanged, so 'Privacy Policy' stays as it is. Being a function, it
    // still lets a translation put words around the title.
    inEnglish: ({ title }: { title: string }) => `${title}`,
    termsNote: 'Learn about service rules and account terms',
    privacyNote: 'Learn how personal information is collected, used and deleted',
    parentGuide: 'Parent guide',
    parentGuideNote: 'How the app works and tips for learning',
    loadParentGuideFailed: 'Could not load the parent guide. Check your connection and try again.',
    parentGuideNotInLanguage: 'The parent guide is not available in this language on the current service yet.',
  },
  compliance: {
    privacyNotice: 'Privacy Notice',
    // Parameter types are spelled out here because nothing else declares them; translations infer
    // theirs from this signature.
    welcomeNote: ({ app }: { app: string }) =>
      `Welcome to ${app}. We take your personal information and privacy seriously. Before you use the service, please read the following documents to learn how we collect, use, store, and share your personal information.`,
    userAgreement: 'User Agreement',
    and: ' and ',
    privacyPolicy: 'Privacy Policy',
    agreeByTapping: ({ button }: { button: string }) =>
      `By tapping “${button}”, you confirm that you have read and agree to the above.`,
    disagree: 'Disagree',
    agreeAndContinue: 'Agree and Continue',
    saving: 'Saving your choice...',
    saveFailed: "Couldn't save your privacy choice. Please try again.",
    notAgreed: "You haven't agreed to the Privacy Policy",
    notAgreedNote:
      "Until you agree, the app won't open its regular features or start any service that requires your privacy consent.",
    reviewAgain: 'Review and Choose Again',
    privacyAndPolicies: 'Privacy & Policies',
    // `document` is the string passed in and hides the browser's global of that name.
    aboutDocument: ({ document }: { document: string }) => `About ${document}`,
    contents: 'Contents',
    reload: 'Reload',
    backToTop: 'Back to top',
    loadFailed: ({ error }: { error: string }) => `Couldn't load: ${error}`,
    unsafeLink: 'This link is unsafe or invalid',
    openLinkFailed: "Couldn't open the link",
    filingNumber: 'App filing number',
    // The punctuation belongs to the text, not to the caller, because it differs by language:
    // French sets a blank before the colon.
    labelAndValue: ({ label, value }: { label: string; value: string }) => `${label}: ${value}`,
    invalidFilingAddress: 'The filing system URL is invalid',
    openFilingSystemFailed: "Couldn't open the filing system website",
  },
};

/**
 * Without `as const` the entries have the type string rather than their exact words, so a
 * translation can word them freely while names and parameters stay fixed.
 */
export type DocumentTexts = typeof texts;
