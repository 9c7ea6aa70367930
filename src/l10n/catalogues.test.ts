/*
 * Holds the text catalogues to the English one and to a few fixed phrases. The English files give
 * the areas, names, parameters and outer blanks that translations are compared with, while the
 * last two tests pin down plural grammar. `messages` flattens a catalogue into dotted names, and
 * `written` and `parameters` turn its functions into strings that can be compared. The comparing
 * tests gather faults in a list before they expect it to be empty, so one run reports all
 * mismatches of a language.
 */
import { expect, test } from 'vitest';
import { supportedAppLocales, type AppLocale } from './locale';
import { readTexts, type Area, type TextLocale } from './texts';

const files = import.meta.glob('./catalogues/*/*.ts');
/**
 * Only the paths are used, so no catalogue is imported here: './catalogues/en/documents.ts' gives
 * 'documents', and a path of another language gives no area.
 */
const areas = Object.keys(files).flatMap((file) => (/\/en\/(.+)\.ts$/.exec(file)?.[1] as Area | undefined) ?? []);

const partialLocales: TextLocale[] = ['de', 'fr', 'ko'];
const locales: TextLocale[] = [...supportedAppLocales, ...partialLocales];
const translations = locales.filter((locale) => locale !== 'en');

type Message = string | ((values: object) => string);

/**
 * Flattens nested groups, so that one key such as compliance.and finds the same text in two
 * languages.
 */
async function messages(locale: TextLocale): Promise<Map<string, Message>> {
  const found = new Map<string, Message>();
  const collect = (path: string, node: object) => {
    for (const [name, value] of Object.entries(node)) {
      if (typeof value === 'object') collect(`${path}${name}.`, value);
      else found.set(path + name, value);
    }
  };
  const { locale: _, ...groups } = await readTexts(locale, ...areas);
  const borrowed = partialLocales.includes(locale) ? await readTexts('zh', ...areas) : {};
  // In a partial language, a group that is the very object zh gives counts as borrowed and is
  // dropped, so Chinese text is not judged as German. For the others `borrowed` is empty and every
  // group stays.
  collect(
    '',
    Object.fromEntries(Object.entries(groups).filter(([name, group]) => borrowed[name as keyof typeof borrowed] !== group)),
  );
  return found;
}

/** Every parameter shows as its name in braces. */
const names = new Proxy({}, { get: (_, name) => `{${String(name)}}` });
/**
 * The English labelAndValue becomes '{label}: {value}'; a name that is not found becomes ''.
 */
const written = (message: Message | undefined) => (typeof message === 'function' ? message(names) : (message ?? ''));
/**
 * Sorting and the set make word order and repetition irrelevant: '{value} {label} {label}' gives
 * '{label},{value}'.
 */
const parameters = (text: string) => [...new Set(text.match(/\{\w+\}/g))].toSorted().join();

/** These name the app in languages where that is usual. */
const parametersThatMayBeLeftOut = new Set(['storeReview.rateNamedAppNote']);

test.each(translations)('%s says everything that English says', async (locale) => {
  const missing = areas.filter((area) => !(`./catalogues/${locale}/${area}.ts` in files));
  if (!partialLocales.includes(locale)) expect(missing, 'areas without a file').toEqual([]);
  const english = await messages('en');
  const translated = await messages(locale);
  const faults = partialLocales.includes(locale)
    ? []
    : [...english.keys()].flatMap((name) => (translated.has(name) ? [] : `${name} is missing`));
  for (const [name, message] of translated) {
    const original = written(english.get(name));
    const text = written(message);
    if (text.trim() === '') faults.push(`${name} is empty`);
    if (!parametersThatMayBeLeftOut.has(name) && parameters(text) !== parameters(original)) {
      faults.push(`${name} shows ${parameters(text)} instead of ${parameters(original)}`);
    }
    // Pieces of a sentence bring their own blanks. Chinese and Japanese need none, nor does an elision;
    // French sets one before its semicolon.
    const sides = { start: /^\s/, end: /\s$/ };
    for (const [side, blank] of Object.entries(sides)) {
      // Beside the English ' and ', the Italian ' e l’' lacks a blank at its end, but its elision
      // excuses that.
      const dropped = !blank.test(text) && !/^(zh|ja)/.test(locale) && !text.endsWith('l’');
      const added = blank.test(text) && !text.startsWith(' ;');
      if (blank.test(original) ? dropped : added) faults.push(`${name} has the wrong blank at its ${side}`);
    }
  }
  expect(faults).toEqual([]);
});

test.each(locales)('%s never shows the form for one where the number is another', async (locale) => {
  const faults: string[] = [];
  for (const [name, message] of await messages(locale)) {
    if (typeof message !== 'function') continue;
    const counting = (count: number) => message(new Proxy({}, { get: () => count }));
    // Every parameter is 7 here, so a text without a 7 does not print its number and has nothing
    // to check.
    if (!counting(7).includes('7')) continue;
    // Zero is among them because some languages use the singular there: '0 livro' passes, '1
    // livro' fails. A million must appear without separators, as 1000000.
    for (const count of [0, 2, 1_000_000]) {
      if (!counting(count).includes(`${count}`)) faults.push(`${name} for ${count}: ${counting(count)}`);
    }
  }
  expect(faults).toEqual([]);
});

const countedBooks: Record<AppLocale, string> = {
  zh: '0 本, 1 本, 2 本, 1000000 本',
  en: '0 books, 1 book, 2 books, 1000000 books',
  ja: '0冊, 1冊, 2冊, 1000000冊',
  es: '0 libros, 1 libro, 2 libros, 1000000 libros',
  'zh-Hant': '0 本, 1 本, 2 本, 1000000 本',
  it: '0 libri, 1 libro, 2 libri, 1000000 libri',
  'pt-BR': '0 livro, 1 livro, 2 livros, 1000000 livros',
};

test.each(supportedAppLocales)('%s counts by its own grammar', async (locale) => {
  const text = await readTexts(locale);
  const counted = [0, 1, 2, 1_000_000].map((count) => text.bookshelf.bookCount({ count }));
  expect(counted.join(', ')).toBe(countedBooks[locale]);
});

test('half points are counted by the grammar of each language, too', async () => {
  const halves = async (locale: TextLocale) => {
    const { learningLog } = await readTexts(locale, 'statistics');
    // The points arrive as text with a decimal comma, so each language must read the number out of
    // '1,5' to choose its form.
    return ['0,5', '1,5', '2,5'].map((points) => learningLog.points({ points })).join('; ');
  };
  expect(await halves('pt-BR')).toBe('0,5 ponto; 1,5 ponto; 2,5 pontos');
  expect(await halves('es')).toBe('0,5 puntos; 1,5 puntos; 2,5 puntos');
});
