import { laterPage } from '../ui/later-page';

/** Apart from its room, so that it can be on its way before that. */
export const BookLearningScreen = laterPage(
  async () => (await import('./book-learning-screen')).BookLearningScreen,
  'reader',
  'learning',
  'practice',
  'wordbook',
  'dictionary',
);
