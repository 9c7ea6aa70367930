import { StateError } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import type { AccountTexts } from './catalogues/en/account';
import type { AuthTexts } from './catalogues/en/auth';
import type { DictionaryTexts } from './catalogues/en/dictionary';
import type { DocumentTexts } from './catalogues/en/documents';
import type { EngagementTexts } from './catalogues/en/engagement';
import type { LearningTexts } from './catalogues/en/learning';
import type { PracticeTexts } from './catalogues/en/practice';
import type { ReaderTexts } from './catalogues/en/reader';
import type { StartTexts } from './catalogues/en/start';
import type { StatisticsTexts } from './catalogues/en/statistics';
import type { SupportChatTexts } from './catalogues/en/support-chat';
import type { WordbookTexts } from './catalogues/en/wordbook';
import { supportedAppLocales, type AppLocale } from './locale';
// Most languages need it: it comes with the first script, not in a file of its own.
import './plural';

/** What is loaded in one piece. `start` is always there; pages name the others that they need with `textsOf`. */
interface Areas {
  start: StartTexts;
  documents: DocumentTexts;
  auth: AuthTexts;
  reader: ReaderTexts;
  learning: LearningTexts;
  practice: PracticeTexts;
  wordbook: WordbookTexts;
  dictionary: DictionaryTexts;
  statistics: StatisticsTexts;
  'support-chat': SupportChatTexts;
  engagement: EngagementTexts;
  account: AccountTexts;
}

export type Area = keyof Areas;

type AllOf<Part> = (Part extends unknown ? (part: Part) => void : never) extends (all: infer All) => void ? All : never;

/** The texts of some areas in one language, together with those that are always there. */
export type Texts<Named extends Area = 'start'> = AllOf<Areas[Named | 'start']> & {
  /** The tag of the language, for `lang` attributes, dates and numbers. */
  readonly locale: TextLocale;
};

/** The last three are written for accounts, support and updates only; the rest of them stays Chinese. */
export type TextLocale = AppLocale | 'de' | 'fr' | 'ko';

const catalogues = import.meta.glob<{ readonly texts: object }>('./catalogues/*/*.ts');

async function read(locale: TextLocale, area: Area): Promise<object> {
  const languages = supportedAppLocales.some((whole) => whole === locale) ? [locale] : ['zh', locale];
  const parts = await Promise.all(languages.map(async (language) => catalogues[`./catalogues/${language}/${area}.ts`]?.()));
  return Object.assign({}, ...parts.map((part) => part?.texts));
}

/** Texts apart from those that are shown. */
export async function readTexts<Named extends Area = 'start'>(locale: TextLocale, ...areas: Named[]): Promise<Texts<Named>> {
  const parts = await Promise.all((['start', ...areas] as const).map((area) => read(locale, area)));
  return Object.assign({ locale }, ...parts);
}

/** One language, as far as pages have asked for it. */
class Language {
  readonly areas = new Set<Area>();
  // Changed in place: areas that arrive later are for pages that don't stand yet, so no screen needs to be told.
  readonly texts: { readonly locale: TextLocale };

  constructor(locale: TextLocale) {
    this.texts = { locale };
  }

  has(areas: Iterable<Area>): boolean {
    return [...areas].every((area) => this.areas.has(area));
  }

  async load(areas: Iterable<Area>): Promise<void> {
    const add = async (area: Area) => {
      if (this.areas.has(area)) return;
      Object.assign(this.texts, await read(this.texts.locale, area));
      this.areas.add(area);
    };
    await Promise.all([...areas].map(add));
  }
}

// One for the whole app, because errors and rules far from any screen need words too.
const shown = new Store<Language | undefined>(undefined);
const changes = new Visits();

/**
 * Turns the whole app to a language, with all areas that are in use. When it can't be loaded, what is shown
 * stays and the call fails; an app that shows nothing yet starts in Chinese.
 */
export async function showTexts(locale: TextLocale): Promise<void> {
  const change = changes.begin();
  if (shown.get()?.texts.locale === locale) return;
  await turnTo(locale, change).catch((error: unknown) => {
    if (shown.get() || locale === 'zh') throw error;
    return turnTo('zh', change);
  });
}

/** Loads a language without showing it. Fails when the app could not change to it now. */
export async function fetchTexts(locale: TextLocale): Promise<void> {
  await new Language(locale).load(inUse());
}

const inUse = (): Iterable<Area> => shown.get()?.areas ?? ['start'];

async function turnTo(locale: TextLocale, change: Visit): Promise<void> {
  const next = new Language(locale);
  // More may be in use by the time that these are here.
  while (!next.has(inUse())) await next.load(inUse());
  // Callers that wait for the first texts get some, even if another language is already on its way.
  if (!change.over || !shown.get()) shown.set(next);
}

/** Loads areas beside the script of a page that shows them, so that the page stands at once. */
export async function loadTexts(...areas: readonly Area[]): Promise<void> {
  // Again when the language has changed meanwhile.
  for (let language = shown.get(); language && !language.has(areas); language = shown.get()) await language.load(areas);
}

export function hasTexts(areas: readonly Area[]): boolean {
  return shown.get()?.has(areas) ?? false;
}

/** The texts of the language in effect, for code outside React. Components use `useText`. */
export function currentText<Named extends Area = 'start'>(): Texts<Named> {
  const language = shown.get();
  if (!language) throw new StateError('Texts are read before showTexts has loaded any');
  return language.texts as Texts<Named>;
}

export const watchTexts: Observable<unknown>['subscribe'] = shown.subscribe;
