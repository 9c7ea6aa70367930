import { BookContentService } from '../books/book-content-service';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { capabilities } from '../books/test-capabilities';
import { testCore } from '../foundation/test-core';
import { WordbookStore } from '../words/wordbook-store';
import { DictionaryService } from './dictionary-service';

/** The dictionary of a user who reads Chinese explanations, with a scripted service, for tests. */
export async function testDictionary(answers: Parameters<typeof testCore>[0]) {
  const parts = testCore({ 'GET /api/v2/fennostradas/capabilities': () => capabilities, ...answers });
  const { core, platform } = parts;
  const preference = new ContentLocalePreference(platform.loadPreferences, () => 'zh');
  await preference.loadTeachingLanguage();
  const dictionary = new DictionaryService(new BookContentService(core, preference), core.reachable);
  return { ...parts, preference, dictionary, wordbook: new WordbookStore(core) };
}
