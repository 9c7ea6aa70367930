import { expect, test } from 'vitest';
import { redactLogFields } from './log-redaction';

const clientInfo = btoa(JSON.stringify({ did: 'a-device', tz: 'Asia/Shanghai' }));

test('names of people, devices and secrets don’t leave the device', () => {
  const personal = ['Device-Id', 'accessToken', 'e_mail', 'X-Client-Info', 'Set-Cookie', 'requestHeaders', ' '];
  const fields = Object.fromEntries(personal.map((name) => [name, 'x']));
  expect(redactLogFields({ ...fields, ' status ': 503n, empty: ' ', none: null })).toEqual({ status: '503' });
});

test.each([
  ['failed with deviceId: "ab \\"cd", retry=1', 'failed with deviceId: [REDACTED], retry=1'],
  ['time-zone=Asia/Shanghai, locale=zh', 'time-zone=[REDACTED], locale=[REDACTED]'],
  [`sent ${clientInfo}`, 'sent [REDACTED]'],
  ['learning-book-package-revision', 'learning-book-package-revision'],
  [{ os_version: '17', status: 1 }, '{"os_version":[REDACTED],"status":1}'],
  ['x '.repeat(125), `${'x '.repeat(100)}...`],
])('the value %j is told as %j', (value, told) => {
  expect(redactLogFields({ message: value })).toEqual({ message: told });
});

test('an event has at most sixteen fields', () => {
  const fields = Object.fromEntries(Array.from({ length: 20 }, (_, index) => [`field${index}`, index]));
  expect(Object.keys(redactLogFields({ token: 'x', ...fields }))).toHaveLength(16);
});
