/** The answer of a service that explains everything in every language, for tests. */
export const capabilities = {
  projectionVersion: 2,
  requiresExplicitContentLocale: true,
  supportsIndependentLearningLanguage: true,
  resources: [
    'catalog',
    'detail',
    'reader',
    'learning',
    'exercise-feedback',
    'exercise-history',
    'listening-transcript',
    'dictionary',
    'wordbook',
  ],
};
