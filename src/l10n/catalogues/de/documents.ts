/*
 * Holds the German wording for privacy consent and for the pages that show legal documents. Its
 * type takes names and parameters from the English catalogue but omits the `documents` group, so
 * only `compliance` is given here.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: Omit<DocumentTexts, 'documents'> = {
  compliance: {
    privacyNotice: 'Datenschutzhinweis',
    welcomeNote: ({ app }) =>
      `Willkommen bei ${app}. Deine persönlichen Daten und deine Privatsphäre sind uns wichtig. Bitte lies vor der Nutzung die folgenden Dokumente. Dort steht, wie wir deine persönlichen Daten erheben, nutzen, speichern und teilen.`,
    userAgreement: 'Nutzungsbedingungen',
    and: ' und ',
    privacyPolicy: 'Datenschutzerklärung',
    // The label is passed in, so the sentence can quote the button exactly: „Zustimmen und weiter“
    // with German quotation marks.
    agreeByTapping: ({ button }) =>
      `Wenn du auf „${button}“ tippst, bestätigst du, dass du das alles gelesen hast und zustimmst.`,
    disagree: 'Ablehnen',
    agreeAndContinue: 'Zustimmen und weiter',
    saving: 'Deine Auswahl wird gespeichert...',
    saveFailed: 'Deine Datenschutzauswahl konnte nicht gespeichert werden. Bitte versuche es noch einmal.',
    notAgreed: 'Du hast der Datenschutzerklärung nicht zugestimmt',
    notAgreedNote:
      'Solange du nicht zustimmst, öffnet die App ihre normalen Funktionen nicht und startet keine Dienste, die deine Zustimmung brauchen.',
    reviewAgain: 'Ansehen und neu wählen',
    privacyAndPolicies: 'Datenschutz und Richtlinien',
    aboutDocument: ({ document }) => `Über ${document}`,
    contents: 'Inhalt',
    reload: 'Neu laden',
    backToTop: 'Nach oben',
    // The error follows the colon just as it is passed in, so it may be in another language than
    // the sentence.
    loadFailed: ({ error }) => `Dokument konnte nicht geladen werden: ${error}`,
    unsafeLink: 'Dieser Link ist unsicher oder ungültig',
    openLinkFailed: 'Der Link konnte nicht geöffnet werden',
    filingNumber: 'Registriernummer der App',
    // German sets no blank before the colon: 'Inhalt: 3'.
    labelAndValue: ({ label, value }) => `${label}: ${value}`,
    invalidFilingAddress: 'Die Adresse des Registriersystems ist ungültig',
    openFilingSystemFailed: 'Die Website des Registriersystems konnte nicht geöffnet werden',
  },
};
