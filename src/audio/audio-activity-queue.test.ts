import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testCore } from '../foundation/test-core';
import type { AudioTapEvent } from './audio-activity';
import { AudioActivitySyncQueue } from './audio-activity-queue';

const tap: AudioTapEvent = { bookKey: 'panda', revisionId: 1, contentId: 's1', kind: 'ORIGINAL', entry: 'READER' };
/** More digits than a number holds. */
const longId = '9007199254740993';
const tapsKey = `fennostrada_audio_taps_v1:https://service.test:${longId}`;

interface Batch {
  readonly taps?: readonly { readonly eventId: string }[];
  readonly events?: readonly { readonly sessionId: string; readonly phase: string }[];
}

function setUp() {
  const service = {
    answer: ({ taps, events }: Batch): unknown =>
      taps?.map(({ eventId }) => ({ eventId, status: 'CONFLICT' })) ??
      events?.map(({ sessionId, phase }) => ({ eventId: `${sessionId}_${phase}`, status: 'ACCEPTED' })),
  };
  const { core, requests, switches, platform } = testCore({ '*': ({ body }) => service.answer(body as Batch) });
  const sent = () => requests.map(({ body }) => body as Batch);
  const stored = () => JSON.parse(String(platform.preferences.get(tapsKey) ?? '[]')) as unknown[];
  // The clock of this device is behind.
  const queue = new AudioActivitySyncQueue({ ...core, userId: longId, serviceTime: () => Date.UTC(2026, 11, 31) });
  return { queue, service, sent, stored, switches };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('hundreds of taps go out a hundred at a time, then the boundaries of a session, whatever the service thinks of them', async () => {
  const { queue, sent, stored } = setUp();
  queue.recordReadingBoundary({ sessionId: 'abc', bookKey: 'panda', revisionId: 1, phase: 'STARTED' });
  for (let index = 0; index < 250; index += 1) queue.recordAudioTap(tap);
  expect(stored()).toHaveLength(250);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(sent().map(({ taps, events }) => taps?.length ?? events?.length)).toEqual([100, 100, 50, 1]);
  expect(sent()[0]).toMatchObject({
    ownerUserId: BigInt(longId),
    taps: expect.arrayContaining([expect.objectContaining({ occurredAt: '2026-12-31T00:00:00.000Z' })]),
  });
  expect(sent().at(-1)?.events?.[0]).not.toHaveProperty('eventId');
  expect(stored()).toEqual([]);
});

test.each([
  ['another event', [{ eventId: 'another', status: 'ACCEPTED' }]],
  ['an unknown verdict', [{ eventId: 'another', status: 'PERHAPS' }]],
  ['nothing', null],
])('an answer about %s removes nothing, and the batch is sent again', async (_, damaged) => {
  const { queue, sent, service, stored } = setUp();
  const honest = service.answer;
  service.answer = () => damaged;
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(stored()).toHaveLength(1);
  service.answer = honest;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent()[1]).toEqual(sent()[0]);
  expect(stored()).toEqual([]);
});

test('while learning records are closed nothing is recorded and nothing that waits is lost', async () => {
  const { queue, switches, sent, stored } = setUp();
  queue.recordAudioTap(tap);
  switches.enabled = false;
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent()).toEqual([]);
  expect(stored()).toHaveLength(1);
});
