import { modules } from '../practice/modules';

/** Questions about the story count nowhere in the statistics: the app has no place for them there. */
export const shownModules = modules.filter(({ code }) => code !== 'READING_COMPREHENSION');

const codes = new Set<string>(shownModules.map(({ code }) => code));

export const isShown = ({ moduleCode }: { readonly moduleCode: string }): boolean => codes.has(moduleCode);
