import { supportsScopedContentLocale, type ContentCapabilities } from '../books/book-content-service';
import { selectableContentLocales } from '../books/content-locale';
import type { TeachingLanguage } from '../books/content-locale-preference';

/** What can be chosen as the language of explanations. */
export interface TeachingSectionModel {
  /** Null until the user has chosen one of them. */
  readonly current: string | null;
  readonly available: readonly string[];
  /** Whether the service has said that it has no others. */
  readonly complete: boolean;
}

/** Null when there is nothing to choose: the service explains in one language only, and it is the one in use. */
export function buildTeachingSection(
  { locale, explicit, choiceRequired }: TeachingLanguage,
  capabilities: ContentCapabilities | null,
): TeachingSectionModel | null {
  const scoped = capabilities !== null && supportsScopedContentLocale(capabilities);
  if (!scoped && !explicit && !choiceRequired) return null;
  return {
    current: choiceRequired ? null : locale,
    available: scoped ? selectableContentLocales : ['zh-Hans'],
    complete: capabilities !== null,
  };
}
