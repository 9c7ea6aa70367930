/*
 * Holds the Brazilian Portuguese wording for document titles, privacy consent and the pages that
 * show the documents. Fixed texts are strings, and functions put values into a sentence. The
 * joining text ' e a ' includes a feminine article, which fits the title meant to follow it:
 * 'Termos de uso e a Política de privacidade'. A masculine or plural title would need another one.
 */
import type { DocumentTexts } from '../en/documents';

export const texts: DocumentTexts = {
  documents: {
    termsOfService: 'Termos de uso',
    termsOfServiceChinese: 'Termos de uso (em chinês)',
    privacyPolicy: 'Política de privacidade',
    privacyPolicyChinese: 'Política de privacidade (em chinês)',
    termsNote: 'Regras do serviço e termos da conta',
    privacyNote: 'Como os dados pessoais são coletados, usados e apagados',
  },
  compliance: {
    whatWeKeep: 'Guardamos seu login e o progresso da criança.',
    whatWeNeverDo: 'Sem anúncios nem rastreadores de terceiros e sem gravar vozes.',
    privacyNotice: 'Aviso de privacidade',
    // 'ao' contains the masculine article, so the sentence treats the app's name as masculine.
    welcomeNote: ({ app }) =>
      `Boas-vindas ao ${app}. Levamos a sério seus dados pessoais e sua privacidade. Antes de usar o serviço, leia estes documentos para saber como coletamos, usamos, guardamos e compartilhamos seus dados pessoais.`,
    userAgreement: 'Termos de uso',
    and: ' e a ',
    privacyPolicy: 'Política de privacidade',
    // The label is quoted as given, so it has to be the one on the button: “Aceitar e continuar”.
    agreeByTapping: ({ button }) => `Ao tocar em “${button}”, você confirma que leu e aceita o conteúdo acima.`,
    disagree: 'Não aceito',
    agreeAndContinue: 'Aceitar e continuar',
    saving: 'Salvando sua escolha...',
    saveFailed: 'Não foi possível salvar sua escolha de privacidade. Tente de novo.',
    notAgreed: 'Você não aceitou a Política de privacidade',
    notAgreedNote:
      'Enquanto você não aceitar, o app não abre as funções normais nem inicia serviços que dependem do seu consentimento.',
    reviewAgain: 'Rever e escolher de novo',
    privacyAndPolicies: 'Privacidade e políticas',
    aboutDocument: ({ document }) => `Sobre ${document}`,
    contents: 'Sumário',
    reload: 'Recarregar',
    backToTop: 'Voltar ao topo',
    // The error is shown as passed in, whatever its language.
    loadFailed: ({ error }) => `Não foi possível carregar: ${error}`,
    unsafeLink: 'Este link não é seguro ou não é válido',
    openLinkFailed: 'Não foi possível abrir o link',
    filingNumber: 'Número de registro do app',
    // Portuguese sets no blank before the colon: 'Sumário: 3'.
    labelAndValue: ({ label, value }) => `${label}: ${value}`,
    invalidFilingAddress: 'O endereço do sistema de registro é inválido',
    openFilingSystemFailed: 'Não foi possível abrir o site do sistema de registro',
  },
};
