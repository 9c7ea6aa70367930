import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StateError } from '../base/errors';
import { configureLogger, logError, logInfo, logWarn, parseLogLevel, stackTraceOf, uncaughtErrorMessage } from './logger';

let printed: unknown[];

beforeEach(() => {
  printed = [];
  for (const level of ['debug', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((line: unknown) => void printed.push(line));
  }
});

afterEach(() => {
  configureLogger('off');
  vi.restoreAllMocks();
});

test('after start-up the console shows error lines only, each detail as an output of its own', () => {
  logError('Bootstrap', 'too early');
  configureLogger();
  logInfo('Bootstrap', 'not shown');
  logWarn('Bootstrap', 'not shown');
  logError('Bootstrap', 'failed', new StateError('broken'), 'the trace');
  logError('Bootstrap', 'failed', undefined, 'the trace');
  expect(printed).toEqual([
    '[Bootstrap] [ERROR] failed',
    'StateError: broken',
    'the trace',
    '[Bootstrap] [ERROR] failed',
    'the trace',
  ]);
});

test.each([
  [' Warning ', 'warn'],
  ['verbose', 'debug'],
  ['silent', 'off'],
  ['fatal', null],
  ['', null],
])('the level named %j is %s', (text, level) => {
  expect(parseLogLevel(text)).toBe(level);
});

test('an uncaught error is told by its place and kind, never by its message', () => {
  const error = new StateError('no account for mila@example.com');
  expect(uncaughtErrorMessage(error, ' my source!')).toBe('client_error source=my_source_ type=StateError');
  expect(uncaughtErrorMessage('text', ' ')).toBe('client_error source=unknown type=string');
  expect(stackTraceOf(error)).toMatch(/^\s+at .*logger\.test/);
  expect(stackTraceOf(error)).not.toContain('mila');
});
