import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiRequestError } from '../foundation/api';
import { settle } from './lost-answers';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const broken = new ApiRequestError('connectionError');
const refused = new ApiRequestError('badResponse', { status: 404, body: { errorCode: 'NOT_FOUND' } });
const fail = (error: unknown) => () => Promise.reject(error);

test.each([
  ['a lost answer to what was done', broken, [broken, broken, 'done'], {}, 'done'],
  ['a lost answer to what was not done', broken, [null], {}, broken],
  ['a connection that stays away', broken, [broken, broken, broken], {}, broken],
  ['a connection that has gone silent', broken, [new Promise(() => undefined)], {}, broken],
  ['a refusal', refused, ['done'], {}, refused],
  ['the refusal of what had worked before', refused, ['done'], { once: true }, 'done'],
  ['the refusal of what had not', refused, [null], { once: true }, refused],
])('%s is told as it is', async (_, failure, looks, options, told) => {
  const answers = [...looks];
  const look = async () => {
    const answer = answers.shift() ?? null;
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const outcome = settle<unknown>(fail(failure), look, options).catch((error: unknown) => error);
  await vi.runAllTimersAsync();
  expect(await outcome).toBe(told);
});
