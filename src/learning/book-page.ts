import { laterPage } from '../ui/later-page';

/** In a file of its own, so that it can load before its room. */
export const BookLearningScreen = laterPage(
  async () => (await import('./book-learning-screen')).BookLearningScreen,
  'reader',
  'learning',
  'practice',
  'wordbook',
  'dictionary',
);
