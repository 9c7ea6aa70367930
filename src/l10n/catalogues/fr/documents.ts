/*
 * Holds the French wording for privacy consent and for the pages that show legal documents,
 * addressing the reader formally. The type follows the English catalogue without its `documents`
 * group, so `compliance` is the only group here.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: Omit<DocumentTexts, 'documents'> = {
  compliance: {
    privacyNotice: 'Avis de confidentialité',
    welcomeNote: ({ app }) =>
      `Bienvenue sur ${app}. Vos données personnelles et votre vie privée comptent beaucoup pour nous. Avant d’utiliser le service, lisez les documents suivants pour savoir comment nous recueillons, utilisons, conservons et partageons vos données personnelles.`,
    userAgreement: 'Conditions d’utilisation',
    and: ' et ',
    privacyPolicy: 'Politique de confidentialité',
    // French quotation marks take a blank on their inner sides, which belongs to this text: the
    // label is passed without blanks and gives « Accepter et continuer ».
    agreeByTapping: ({ button }) => `En touchant « ${button} », vous confirmez avoir lu et accepté ce qui précède.`,
    disagree: 'Refuser',
    agreeAndContinue: 'Accepter et continuer',
    saving: 'Enregistrement de votre choix...',
    saveFailed: 'Impossible d’enregistrer votre choix de confidentialité. Réessayez.',
    notAgreed: 'Vous n’avez pas accepté la Politique de confidentialité',
    notAgreedNote:
      'Tant que vous n’acceptez pas, l’application n’ouvre pas ses fonctions habituelles et ne lance aucun service qui demande votre accord.',
    reviewAgain: 'Revoir et choisir à nouveau',
    privacyAndPolicies: 'Confidentialité et règles',
    aboutDocument: ({ document }) => `À propos de ${document}`,
    contents: 'Sommaire',
    reload: 'Recharger',
    backToTop: 'Haut de page',
    // The blank before the colon is French usage, not a slip; the error after it is shown as
    // passed in.
    loadFailed: ({ error }) => `Impossible de charger le document : ${error}`,
    unsafeLink: 'Ce lien n’est pas sûr ou pas valide',
    openLinkFailed: 'Impossible d’ouvrir le lien',
    filingNumber: 'Numéro d’enregistrement de l’application',
    // Both sides of the colon have a blank: 'Sommaire : 3', where English has 'Contents: 3'.
    labelAndValue: ({ label, value }) => `${label} : ${value}`,
    invalidFilingAddress: 'L’adresse du système d’enregistrement n’est pas valide',
    openFilingSystemFailed: 'Impossible d’ouvrir le site du système d’enregistrement',
  },
};
