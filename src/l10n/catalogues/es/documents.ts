/*
 * Holds the Spanish wording for document titles, privacy consent and the pages that show the
 * documents, addressing the reader informally. Fixed texts are strings, and functions put values
 * into a sentence. The joining text ' y la ' includes an article, so what follows it must be
 * feminine and singular: 'Términos de uso y la Política de privacidad'. Changing that title may
 * mean changing the article.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: DocumentTexts = {
  documents: {
    termsOfService: 'Términos de uso',
    termsOfServiceChinese: 'Términos de uso (en chino)',
    privacyPolicy: 'Política de privacidad',
    privacyPolicyChinese: 'Política de privacidad (en chino)',
    termsNote: 'Reglas del servicio y condiciones de la cuenta',
    privacyNote: 'Cómo se recopilan, usan y borran los datos personales',
  },
  compliance: {
    whatWeKeep: 'Guardamos tu sesión y el progreso de tu peque.',
    whatWeNeverDo: 'Sin anuncios ni rastreadores de terceros y sin grabar voces.',
    privacyNotice: 'Aviso de privacidad',
    // `app` needs no type here, because it is inferred from the English signature.
    welcomeNote: ({ app }) =>
      `Te damos la bienvenida a ${app}. Nos tomamos en serio tus datos personales y tu privacidad. Antes de usar el servicio, lee estos documentos para saber cómo recopilamos, usamos, guardamos y compartimos tus datos personales.`,
    userAgreement: 'Términos de uso',
    and: ' y la ',
    privacyPolicy: 'Política de privacidad',
    // Quotes the label it is given, so it should be passed the text the button shows: «Aceptar y
    // continuar».
    agreeByTapping: ({ button }) => `Al tocar «${button}», confirmas que has leído y aceptas lo anterior.`,
    disagree: 'No acepto',
    agreeAndContinue: 'Aceptar y continuar',
    saving: 'Guardando tu elección...',
    saveFailed: 'No se pudo guardar tu elección de privacidad. Inténtalo de nuevo.',
    notAgreed: 'No has aceptado la Política de privacidad',
    notAgreedNote:
      'Mientras no la aceptes, la app no abrirá sus funciones habituales ni iniciará servicios que necesiten tu consentimiento.',
    reviewAgain: 'Revisar y elegir de nuevo',
    privacyAndPolicies: 'Privacidad y políticas',
    aboutDocument: ({ document }) => `Sobre ${document}`,
    contents: 'Índice',
    reload: 'Recargar',
    backToTop: 'Volver arriba',
    // The error is appended as it comes, without translation.
    loadFailed: ({ error }) => `No se pudo cargar: ${error}`,
    unsafeLink: 'Este enlace no es seguro o no es válido',
    openLinkFailed: 'No se pudo abrir el enlace',
    filingNumber: 'Número de registro de la app',
    // Spanish sets no blank before the colon: 'Índice: 3'.
    labelAndValue: ({ label, value }) => `${label}: ${value}`,
    invalidFilingAddress: 'La dirección del sistema de registro no es válida',
    openFilingSystemFailed: 'No se pudo abrir la web del sistema de registro',
  },
};
