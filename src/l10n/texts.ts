import { StateError } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
import type { FeatureTexts } from './catalogues/en-features';
import type { MainTexts } from './catalogues/en-main';

/** Every text of the app in one language. */
export interface Texts extends MainTexts, FeatureTexts {
  /** The tag of the language, for `lang` attributes, dates and numbers. */
  readonly locale: TextLocale;
}

/** Written out, so that a build puts each language into files of its own. */
const catalogues = {
  zh: () => Promise.all([import('./catalogues/zh-main'), import('./catalogues/zh-features')]),
  en: () => Promise.all([import('./catalogues/en-main'), import('./catalogues/en-features')]),
  ja: () => Promise.all([import('./catalogues/ja-main'), import('./catalogues/ja-features')]),
  es: () => Promise.all([import('./catalogues/es-main'), import('./catalogues/es-features')]),
  'zh-Hant': () => Promise.all([import('./catalogues/zh-Hant-main'), import('./catalogues/zh-Hant-features')]),
  it: () => Promise.all([import('./catalogues/it-main'), import('./catalogues/it-features')]),
  'pt-BR': () => Promise.all([import('./catalogues/pt-main'), import('./catalogues/pt-features')]),
  // These three are written for accounts, support and updates only; the rest stays Chinese.
  de: () => Promise.all([import('./catalogues/zh-main'), import('./catalogues/de-features')]),
  fr: () => Promise.all([import('./catalogues/zh-main'), import('./catalogues/fr-features')]),
  ko: () => Promise.all([import('./catalogues/zh-main'), import('./catalogues/ko-features')]),
};

export type TextLocale = keyof typeof catalogues;

/** Loads this language's catalogues and no others. */
export async function loadTexts(locale: TextLocale): Promise<Texts> {
  const [{ main }, { features }] = await catalogues[locale]();
  return { ...main, ...features, locale };
}

// One for the whole app, because errors and rules far from any screen need words too.
const shown = new Store<Texts | undefined>(undefined);
const changes = new Visits();

/**
 * Loads a language and turns the whole app to it. When it can't be loaded, what is shown stays and the
 * call fails; an app that shows nothing yet starts in Chinese.
 */
export async function showTexts(locale: TextLocale): Promise<void> {
  const change = changes.begin();
  if (shown.get()?.locale === locale) return;
  const texts = await loadTexts(locale).catch((error: unknown) => {
    if (shown.get() || locale === 'zh') throw error;
    return loadTexts('zh');
  });
  // Who waited for the first texts can read some, even if another language is already on its way.
  if (!change.over || !shown.get()) shown.set(texts);
}

/** The texts of the language in effect, for code outside React. Components use `useText`. */
export function currentText(): Texts {
  const texts = shown.get();
  if (!texts) throw new StateError('Texts are read before showTexts has loaded any');
  return texts;
}

export const watchTexts: Observable<Texts>['subscribe'] = shown.subscribe;
