/*
 * Holds the Italian wording for document titles, privacy consent and the pages that show the
 * documents. Fixed texts are strings, and functions put values into a sentence. The joining text '
 * e l’' ends in an elided article, so it has no blank at its end and needs a singular noun with a
 * vowel after it: 'Termini di servizio e l’Informativa sulla privacy'. Another title there may
 * need another article.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: DocumentTexts = {
  documents: {
    termsOfService: 'Termini di servizio',
    termsOfServiceChinese: 'Termini di servizio (in cinese)',
    privacyPolicy: 'Informativa sulla privacy',
    privacyPolicyChinese: 'Informativa sulla privacy (in cinese)',
    termsNote: 'Regole del servizio e condizioni dell’account',
    privacyNote: 'Come vengono raccolti, usati ed eliminati i dati personali',
  },
  compliance: {
    whatWeKeep: 'Salviamo il tuo accesso e i progressi del bambino.',
    whatWeNeverDo: 'Niente pubblicità o tracker di terzi, nessuna voce registrata.',
    privacyNotice: 'Informazioni sulla privacy',
    // The name follows 'in' without an article, so the sentence does not depend on its gender.
    welcomeNote: ({ app }) =>
      `Ti diamo il benvenuto in ${app}. Teniamo molto ai tuoi dati personali e alla tua privacy. Prima di usare il servizio, leggi questi documenti per sapere come raccogliamo, usiamo, conserviamo e condividiamo i tuoi dati personali.`,
    userAgreement: 'Termini di servizio',
    and: ' e l’',
    privacyPolicy: 'Informativa sulla privacy',
    // The label is quoted as given, so it has to match the button: “Accetta e continua”.
    agreeByTapping: ({ button }) => `Toccando “${button}”, confermi di aver letto e accettato quanto sopra.`,
    disagree: 'Non accetto',
    agreeAndContinue: 'Accetta e continua',
    saving: 'Salvataggio della scelta...',
    saveFailed: 'Impossibile salvare la scelta sulla privacy. Riprova.',
    notAgreed: 'Non hai accettato l’Informativa sulla privacy',
    notAgreedNote:
      'Finché non accetti, l’app non apre le sue normali funzioni e non avvia servizi che richiedono il tuo consenso.',
    reviewAgain: 'Rivedi e scegli di nuovo',
    privacyAndPolicies: 'Privacy e condizioni',
    aboutDocument: ({ document }) => `Informazioni su ${document}`,
    contents: 'Indice',
    reload: 'Ricarica',
    backToTop: 'Torna su',
    // The error is added after the colon untranslated.
    loadFailed: ({ error }) => `Caricamento non riuscito: ${error}`,
    unsafeLink: 'Questo link non è sicuro o non è valido',
    openLinkFailed: 'Impossibile aprire il link',
    filingNumber: 'Numero di registrazione dell’app',
    // Italian sets no blank before the colon: 'Indice: 3'.
    labelAndValue: ({ label, value }) => `${label}: ${value}`,
    invalidFilingAddress: 'L’indirizzo del sistema di registrazione non è valido',
    openFilingSystemFailed: 'Impossibile aprire il sito del sistema di registrazione',
  },
};
