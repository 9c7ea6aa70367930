/*
 * Checks when a refused second request still lets the user go on to enter a code. Each case makes
 * a first request that fails, lets time pass, and asks again with an answer of status 429.
 */
import { expect, test, vi } from 'vitest';
import { ApiRequestError } from '../foundation/api';
import { testCore } from '../foundation/test-core';
import { SentCodes } from './sent-codes';

const lost = new ApiRequestError('connectionError');
const tooSoon = new ApiRequestError('badResponse', { status: 429 });

test.each([
  ['can be entered when it may have come and only the answer got lost', lost, '13900138000', 30_000, true],
  ['can’t be entered when the service sent none before, either', tooSoon, '13900138000', 30_000, false],
  ['can’t be entered when the last one went to another number', lost, '13800138000', 30_000, false],
  ['can’t be entered when the last one is long past', lost, '13900138000', 90_000, false],
])('a code that the service refuses to send again %s', async (_, firstAnswer, phone, pause, sent) => {
  // Fake time lets the pause pass at once, for the stored time as well.
  vi.useFakeTimers();
  const { records } = testCore({}).core;
  await expect(new SentCodes(records).request('13900138000', () => Promise.reject(firstAnswer))).rejects.toBe(firstAnswer);
  vi.advanceTimersByTime(pause);
  // A new instance over the same records, so the earlier request can only be known from what was
  // stored.
  const again = new SentCodes(records).requestFirst(phone, () => Promise.reject(tooSoon));
  await (sent ? again : expect(again).rejects.toBe(tooSoon));
  vi.useRealTimers();
});
