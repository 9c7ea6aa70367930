import { expect, test } from 'vitest';
import { describeLinkForLog, linkHost, resolveDeepLink } from './deep-links';

test.each([
  ['fennostrada://learn/my-book-1?section=Grammar&page=3', '/learn/my-book-1?section=grammar&page=3'],
  ['fennostrada://learn/my-book-1?section=quiz&page=10001', '/learn/my-book-1'],
  [`https://${linkHost}/app/learn/my-book`, '/learn/my-book'],
  [`https://${linkHost}/learn/my-book`, null],
  ['https://elsewhere.example/app/learn/my-book', null],
  ['fennostrada://learn/My-Book', null],
  ['fennostrada://learn/a/b', null],
  [`fennostrada://learn/${'a'.repeat(129)}`, null],
  ['fennostrada://widgets', '/me/learning-widgets'],
  ['fennostrada://widgets?x=1', null],
  [
    'fennostrada://statistics?target=self&viewer=9007199254740993&environment=production',
    '/statistics?widgetTarget=self&widgetViewer=9007199254740993&widgetEnvironment=production',
  ],
  ['fennostrada://statistics?target=self&viewer=042&environment=production', null],
  ['fennostrada://statistics?target=shared:xyz&viewer=1&environment=production', null],
  ['mailto:somebody@example.com', null],
])('%s opens %s', (link, location) => {
  expect(resolveDeepLink(link)).toBe(location);
});

test('a log line about a link never holds what its query says', () => {
  expect(describeLinkForLog('fennostrada://statistics?viewer=42')).toBe('scheme=fennostrada host=statistics segments=0');
  expect(describeLinkForLog('mailto:somebody@example.com')).toBe('scheme=mailto host=none segments=1');
});
