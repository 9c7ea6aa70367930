import type { BrowserContextOptions } from 'playwright-core';
import type { Visitor } from './visitor';

type Step = (visitor: Visitor) => unknown;

/** A device with a family of its own, and what is looked at there. Each step goes on where the one before has ended. */
export interface Group {
  /** Null on a device on which nobody is signed in. */
  readonly phone: string | null;
  readonly look?: BrowserContextOptions;
  readonly states: Readonly<Record<string, Step>>;
}

const book = '/learn/who-ate-my-noodles';

const stay = () => undefined;

const open =
  (path: string): Step =>
  (visitor) =>
    visitor.go(path);

const tap =
  (testId: string): Step =>
  (visitor) =>
    visitor.id(testId).click();

const typePhone =
  (digits: string): Step =>
  ({ page }) =>
    page.getByLabel('Phone number').filter({ visible: true }).fill(digits);

/** Opens the one that came last. */
const openLast: Step = ({ page }) => page.locator('main button, main a').filter({ visible: true }).last().click();

const guest: Group = {
  phone: null,
  states: {
    consent: stay,
    'consent-terms': ({ page }) =>
      page
        .getByText(/User Agreement|Terms/)
        .filter({ visible: true })
        .last()
        .click(),
    'sign-in': async (visitor) => {
      await visitor.go('/');
      await visitor.app.agree(visitor.page);
    },
    sms: tap('auth-entry-sms'),
    'sms-impossible-number': async (visitor) => {
      await typePhone('12812345678')(visitor);
      await visitor.button('Send code').click();
    },
    'sms-code-sent': async (visitor) => {
      await typePhone('13800000011')(visitor);
      await visitor.button('Send code').click();
    },
    'sms-wrong-code': ({ page }) => page.getByLabel('SMS code').first().fill('0000'),
    privacy: open('/privacy'),
    'link-to-a-book': open(book),
  },
};

const wechat: Group = {
  phone: null,
  states: {
    devices: open('/devices'),
    'sign-in': async (visitor) => {
      visitor.page.on('dialog', (question) => void question.accept('anna'));
      await visitor.button(/Android phone/).click();
      await visitor.app.agree(visitor.page);
    },
    shelf: async (visitor) => {
      await visitor.id('auth-entry-wechat').click();
      await visitor.id('tab-me').waitFor();
    },
    me: tap('tab-me'),
    account: open('/me/account-security'),
    'first-number': tap('account-security.verify-phone'),
    'first-number-half': typePhone('138'),
    'first-number-impossible': async (visitor) => {
      await typePhone('12812345678')(visitor);
      await visitor.page.keyboard.press('Enter');
    },
    widgets: open('/me/learning-widgets'),
  },
};

const child: Group = {
  phone: '13800000021',
  states: {
    shelf: stay,
    book: open(book),
    word: ({ page }) => page.getByText('noodles', { exact: true }).first().click(),
    'word-kept': (visitor) => visitor.button(/wordbook/i).click(),
    parts: async (visitor) => {
      await visitor.go(book);
      await visitor.id('learning-section-mobile-selector').click();
    },
    'read-along': async (visitor) => {
      await visitor.go(book);
      await visitor.id('reader-follow-along-primary').click();
    },
    'read-along-ended': tap('reader-follow-along-end'),
    words: open(`${book}?section=vocabulary`),
    phrases: open(`${book}?section=phrases`),
    patterns: open(`${book}?section=sentence-patterns`),
    grammar: open(`${book}?section=grammar`),
    'unknown-book': open('/learn/no-such-book'),
    'unknown-page': open('/no/such/page'),
  },
};

const exerciseSections = [
  'word-spelling',
  'word-cross',
  'story-gap',
  'phrase-practice',
  'sentence-practice',
  'grammar-practice',
  'reading-comprehension',
  'phonetic-assembly',
  'listening-word-meaning',
  'listening-sentence-meaning',
  'listening-scene-comprehension',
  'original-typing',
];

const exercises: Group = {
  phone: '13800000022',
  states: {
    'word-match': open(`${book}?section=word-match`),
    'wrong-answer': async (visitor) => {
      const card = visitor.idOf('word_match_');
      await card.getByRole('radio').last().check({ force: true });
      // Without `force`, Playwright scrolls the page about until the button stands still.
      await card.getByRole('button', { name: 'Submit answer' }).click({ force: true });
    },
    ...Object.fromEntries(exerciseSections.map((section) => [section, open(`${book}?section=${section}`)])),
  },
};

/** Has used the app for forty days. */
const parent: Group = {
  phone: '13800138000',
  states: {
    shelf: stay,
    statistics: tap('tab-statistics'),
    'statistics-day': ({ page }) => page.locator('[data-stop]').last().click(),
    'statistics-log': ({ page }) => page.getByRole('tab', { name: 'Learning log' }).click(),
    'statistics-90-days': async (visitor) => {
      await visitor.go('/statistics');
      await visitor.page.getByRole('radio', { name: '90 days' }).check({ force: true });
    },
    badges: (visitor) => visitor.idOf('statistics-module-badge-').click(),
    sharing: async (visitor) => {
      await visitor.go('/statistics');
      await visitor.id('statistics-sharing-manage').click();
    },
    'sharing-code': async (visitor) => {
      await visitor.id('statistics-sharing-consent').check();
      await visitor.id('statistics-sharing-issue').click();
    },
    'sharing-closed': ({ page }) => page.keyboard.press('Escape'),
    wordbook: open('/wordbook'),
    'wordbook-word': (visitor) => visitor.idOf('wordbook-word-').click(),
    dictionary: open('/dictionary'),
    'dictionary-suggestions': (visitor) => visitor.id('dictionary-search-field').fill('ca'),
    'dictionary-entry': async (visitor) => {
      await visitor.id('dictionary-search-field').fill('cat');
      await visitor.page.keyboard.press('Enter');
    },
  },
};

const account: Group = {
  phone: '13800000041',
  states: {
    me: tap('tab-me'),
    'me-again': async (visitor) => {
      await visitor.id('tab-bookshelf').click();
      await visitor.id('tab-me').click();
    },
    profile: open('/me/edit-profile'),
    name: tap('profile-editor-username'),
    security: open('/me/account-security'),
    delete: tap('account-security.delete-button'),
    phone: open('/me/phone'),
    language: open('/language'),
    legal: open('/legal'),
    guide: open('/me/parent-guide'),
    news: open('/me/notifications'),
    notification: openLast,
    activities: open('/promotion-center'),
    activity: openLast,
    support: open('/support'),
    chat: open('/support/chat'),
    'chat-sent': async (visitor) => {
      await visitor.page.getByRole('textbox').filter({ visible: true }).last().fill('Hello');
      await visitor.id('send_action_button').click();
    },
  },
};

const tablet: Group = {
  phone: '13800000051',
  look: { viewport: { width: 1024, height: 768 } },
  states: {
    language: async (visitor) => {
      await visitor.go('/language');
      await visitor.id('interface-language-entry').click();
      await visitor.page.getByText('简体中文').click();
    },
    shelf: open('/'),
    book: open(book),
    exercise: open(`${book}?section=word-match`),
    wordbook: open('/wordbook'),
    statistics: open('/statistics'),
    me: open('/me'),
    chat: open('/support/chat'),
  },
};

export const groups: Readonly<Record<string, Group>> = { guest, wechat, child, exercises, parent, account, tablet };
