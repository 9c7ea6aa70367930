import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testApi } from '../foundation/test-api';
import { memoryPlatform } from '../platform/memory-platform';
import type { AudioTapEvent } from './audio-activity';
import { AudioActivitySyncQueue } from './audio-activity-queue';

const tap: AudioTapEvent = { bookKey: 'panda', revisionId: 1, contentId: 's1', kind: 'ORIGINAL', entry: 'READER' };
const tapsKey = 'fennostrada_audio_taps_v1:http://service:7';

interface Batch {
  readonly taps?: readonly { readonly eventId: string }[];
  readonly events?: readonly { readonly sessionId: string; readonly phase: string }[];
}

function setUp(preferences: Record<string, string> = {}) {
  const platform = memoryPlatform({ preferences });
  const sent: { path: string; body: Batch }[] = [];
  const log = { warn: vi.fn<(message: string) => void>(), error: vi.fn<(message: string) => void>() };
  const service = {
    online: true,
    status: 'ACCEPTED',
    answer: (body: Batch): unknown =>
      body.taps?.map(({ eventId }) => ({ eventId, status: service.status })) ??
      body.events?.map(({ sessionId, phase }) => ({ eventId: `${sessionId}_${phase}`, status: service.status })),
  };
  const api = testApi(({ path, body }) => {
    if (!service.online) throw new Error('offline');
    sent.push({ path, body: body as Batch });
    return service.answer(body as Batch);
  });
  const gate = { open: true };
  const queue = new AudioActivitySyncQueue({
    api,
    loadPreferences: platform.loadPreferences,
    lifecycle: platform.lifecycle,
    apiBaseUrl: 'http://service',
    canWriteLearningRecords: () => gate.open,
    log,
  });
  const stored = async () => JSON.parse(String((await platform.loadPreferences()).get(tapsKey) ?? 'null')) as unknown[] | null;
  return { queue, sent, service, stored, gate, log };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('taps wait a moment, go out together, and are forgotten once the service has judged them', async () => {
  const { queue, sent, stored, service, log } = setUp();
  await queue.bind('7');
  service.status = 'CONFLICT';
  queue.recordAudioTap(tap);
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(1_900);
  expect(sent).toHaveLength(0);
  expect(await stored()).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(200);
  expect(sent[0]?.body.taps).toHaveLength(2);
  expect(await stored()).toEqual([]);
  expect(log.warn).toHaveBeenCalledOnce();
});

test('what is recorded offline, before the app closes, reaches the service in the next run', async () => {
  const { queue, service, stored } = setUp();
  service.online = false;
  await queue.bind('7');
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(2_000);
  const next = setUp({ [tapsKey]: JSON.stringify(await stored()) });
  await next.queue.bind('7');
  await vi.advanceTimersByTimeAsync(2_000);
  expect(next.sent[0]?.body.taps).toHaveLength(1);
});

test('hundreds of taps go out a hundred at a time, then the boundaries of a session', async () => {
  const { queue, sent } = setUp();
  await queue.bind('7');
  queue.readingSession()({ sessionId: 'abc', bookKey: 'panda', revisionId: 1, phase: 'STARTED' });
  for (let index = 0; index < 250; index += 1) queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(sent.map(({ body }) => body.taps?.length ?? body.events?.length)).toEqual([100, 100, 50, 1]);
  expect(sent.at(-1)?.body.events?.[0]).not.toHaveProperty('eventId');
});

test('an answer that does not fit the batch removes nothing, and the batch is sent again', async () => {
  const { queue, sent, service, stored } = setUp();
  const honest = service.answer;
  service.answer = () => [{ eventId: 'another', status: 'ACCEPTED' }];
  await queue.bind('7');
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await stored()).toHaveLength(1);
  service.answer = honest;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent).toHaveLength(2);
  expect(await stored()).toEqual([]);
});

test('a damaged record on the device does not stop what is recorded after it', async () => {
  const { queue, sent } = setUp({ [tapsKey]: '{"half":' });
  await queue.bind('7');
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(sent[0]?.body.taps).toHaveLength(1);
});

test("one child's taps never go out under the next one's name", async () => {
  const { queue, sent, stored, service } = setUp();
  service.online = false;
  await queue.bind('7');
  queue.recordAudioTap(tap);
  const session = queue.readingSession();
  await vi.advanceTimersByTimeAsync(2_000);
  await queue.unbind(true);
  expect(await stored()).toBeNull();
  service.online = true;
  await queue.bind('8');
  session({ sessionId: 'abc', bookKey: 'panda', revisionId: 1, phase: 'ENDED' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual([]);
});

test('while learning records are closed nothing is recorded and nothing that waits is lost', async () => {
  const { queue, gate, sent, stored } = setUp();
  await queue.bind('7');
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(100);
  gate.open = false;
  queue.recordAudioTap(tap);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual([]);
  expect(await stored()).toHaveLength(1);
});
