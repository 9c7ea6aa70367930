/** What a user looks for. Phones end what is spoken to them with a full stop: "苹果。" */
export const searchTextOf = (typed: string): string => typed.replaceAll(/^[\s\p{P}]+|[\s\p{P}]+$/gu, '');
