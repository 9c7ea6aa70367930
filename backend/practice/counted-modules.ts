import { modules } from './modules';

/** Questions about the story count nowhere: the app has no place for them in its statistics, so a badge would be in none. */
export const countedModules = modules.filter(({ code }) => code !== 'READING_COMPREHENSION');

const codes = new Set<string>(countedModules.map(({ code }) => code));

export const isCounted = ({ moduleCode }: { readonly moduleCode: string }): boolean => codes.has(moduleCode);
