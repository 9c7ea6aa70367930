import { ArgumentError, FormatError } from '../base/errors';
import { SerialQueue } from '../base/serial-queue';
import { Store, type Observable } from '../base/store';
import { storePreference } from '../foundation/stored-preference';
import { parseLocaleTag } from '../l10n/locale';
import type { LoadPreferences, PreferenceValue } from '../platform/preferences';
import { isSameRevision, type BookLanguageAvailability, type ContentIdentity } from './content-identity';
import {
  isSelectableContentLocale,
  normalizeContentLocale,
  requireSelectable,
  type SelectableContentLocale,
} from './content-locale';
import { OpenEditions } from './open-editions';

const storageKey = 'fennostrada_teaching_language_v1';

/** The answer belongs to a language or a revision that is no longer wanted: drop it, the screen loads again. */
export class StaleContentException extends Error {
  constructor() {
    super('The content is no longer wanted');
    this.name = 'StaleContentException';
  }
}

export interface TeachingLanguage {
  readonly locale: SelectableContentLocale;
  /** The user has chosen it, and not the interface language for them. */
  readonly explicit: boolean;
  /** Nothing was chosen and the interface language suggests nothing: ask before showing explanations. */
  readonly choiceRequired: boolean;
  /** Counts every change after which all localized content must be loaded again. */
  readonly generation: number;
}

interface BookChoice {
  readonly locale: SelectableContentLocale;
  /** The revision for which it was made; another revision may speak other languages. */
  readonly madeFor: BookLanguageAvailability;
}

/** In which language the app explains: one choice for all books, and others for single books that lack it. */
export class ContentLocalePreference {
  readonly editions = new OpenEditions(() => this.#state.notify());
  readonly #loadPreferences: LoadPreferences;
  readonly #interfaceLocale: () => string;
  readonly #state = new Store<TeachingLanguage>({ locale: 'zh-Hans', explicit: false, choiceRequired: false, generation: 0 });
  readonly #saves = new SerialQueue();
  readonly #choices = new Map<string, BookChoice>();

  constructor(loadPreferences: LoadPreferences, interfaceLocale: () => string) {
    this.#loadPreferences = loadPreferences;
    this.#interfaceLocale = interfaceLocale;
  }

  /** Also notifies when the language or the edition of a single book has changed. */
  get state(): Observable<TeachingLanguage> {
    return this.#state;
  }

  /** Reads the stored choice, or derives one from the interface language. */
  async loadTeachingLanguage(): Promise<void> {
    const chosen = readChoice((await this.#loadPreferences()).get(storageKey));
    if (chosen) return this.#start({ locale: chosen, explicit: true, choiceRequired: false });
    const derived = teachingLanguageOfInterface(this.#interfaceLocale());
    this.#start({ locale: derived ?? 'en', explicit: false, choiceRequired: derived === null });
  }

  async selectTeachingLanguage(code: string): Promise<void> {
    const locale = requireSelectable(normalizeContentLocale(code), code);
    await this.#saves.run(async () => {
      await storePreference(await this.#loadPreferences(), storageKey, locale, 'Could not save teaching language');
      this.#start({ locale, explicit: true, choiceRequired: false });
    });
  }

  /** For when the interface language has changed: the new one may suggest what the one before has left open. */
  followInterface(): void {
    const locale = teachingLanguageOfInterface(this.#interfaceLocale());
    if (locale && this.#state.get().choiceRequired) this.#start({ locale, explicit: false, choiceRequired: false });
  }

  /** For a user who has changed the interface language: from then on the explanations no longer follow it. */
  async keepTeachingLanguage(): Promise<void> {
    const { locale, explicit, choiceRequired } = this.#state.get();
    if (!explicit && !choiceRequired) await this.selectTeachingLanguage(locale);
  }

  contentLocaleForScope(bookKey?: string): SelectableContentLocale {
    return (bookKey === undefined ? undefined : this.#choices.get(bookKey))?.locale ?? this.#state.get().locale;
  }

  /** Changes whenever a screen about this book, or about all books, must load again. */
  contentLocaleKey(bookKey?: string): string {
    const turn = bookKey === undefined ? 0 : this.editions.turnOf(bookKey);
    return `${this.#state.get().generation + turn}:${this.contentLocaleForScope(bookKey)}`;
  }

  /** Reads one book in another language than the rest. */
  chooseBookContentLocale(availability: BookLanguageAvailability, locale: string): void {
    if (!availability.availableContentLocales.includes(locale)) {
      throw new ArgumentError('locale', 'Not available for this book', locale);
    }
    this.#choices.set(availability.bookKey, { locale: requireSelectable(locale), madeFor: availability });
    this.#state.notify();
  }

  /** Drops the choice for a book that has changed since. */
  checkBookLanguageChoice(availability: BookLanguageAvailability): void {
    const choice = this.#choices.get(availability.bookKey);
    if (!choice || isSameRevision(choice.madeFor, availability)) return;
    this.#choices.delete(availability.bookKey);
    this.#state.notify();
  }

  /**
   * Call it with each document of a book. When that makes the book's screens load again, it fails: they have begun to by then,
   * and ask for this document, too.
   */
  recordContentIdentity(identity: ContentIdentity): void {
    const asked = this.contentLocaleKey(identity.bookKey);
    this.checkBookLanguageChoice(identity);
    this.editions.open(identity);
    if (this.contentLocaleKey(identity.bookKey) !== asked) throw new StaleContentException();
  }

  clearBookContentLocales(): void {
    this.#start(this.#state.get());
  }

  #start(language: Omit<TeachingLanguage, 'generation'>): void {
    this.#choices.clear();
    this.#state.update(({ generation }) => ({ ...language, generation: generation + 1 }));
  }
}

/** A record that names no language is no choice: it must not keep the app from starting. */
function readChoice(stored: PreferenceValue | undefined): SelectableContentLocale | null {
  try {
    const locale = normalizeContentLocale(String(stored));
    return isSelectableContentLocale(locale) ? locale : null;
  } catch (error) {
    if (error instanceof FormatError) return null;
    throw error;
  }
}

function teachingLanguageOfInterface(tag: string): SelectableContentLocale | null {
  const { language, script, region } = parseLocaleTag(tag);
  if (language === 'en' || language === 'ja') return language;
  const traditional = script === 'Hant' || ['TW', 'HK', 'MO'].includes(region ?? '');
  return language === 'zh' && !traditional ? 'zh-Hans' : null;
}
