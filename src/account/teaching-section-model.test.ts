/*
 * Checks which languages of explanation are offered, and when the choice is hidden. Each row
 * changes a plain English preference and pairs it with what the service supports.
 */
import { expect, test } from 'vitest';
import { capabilities } from '../books/test-capabilities';
import { buildTeachingSection } from './teaching-section-model';

const language = (changes: object) => ({
  locale: 'en' as const,
  explicit: false,
  choiceRequired: false,
  generation: 0,
  ...changes,
});

// A catalog alone leaves one language, zh-Hans. The section still appears if the user chose
// another one explicitly or has to choose.
test.each([
  [
    'offers every language that the service explains in',
    {},
    capabilities.resources,
    { current: 'en', available: ['zh-Hans', 'en', 'ja'], complete: true },
  ],
  ['hides a choice between one', {}, ['catalog'], null],
  [
    'leads back from a language that the service has no more',
    { explicit: true },
    ['catalog'],
    { current: 'en', available: ['zh-Hans'], complete: true },
  ],
  [
    'selects nothing for who has to choose',
    { choiceRequired: true },
    ['catalog'],
    { current: null, available: ['zh-Hans'], complete: true },
  ],
  [
    'doesn’t say that there are no others before the service has answered',
    { choiceRequired: true },
    null,
    { current: null, available: ['zh-Hans'], complete: false },
  ],
])('%s', (_, changes, resources, section) => {
  // Null resources stand for a service that hasn't answered yet, which makes the list incomplete.
  const answer = resources && { resources: new Set(resources), supportsIndependentLearningLanguage: true };
  expect(buildTeachingSection(language(changes), answer)).toEqual(section);
});
