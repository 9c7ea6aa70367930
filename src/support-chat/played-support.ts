import { Store } from '../base/store';
import type { Core } from '../foundation/core';
import { scriptedService } from '../foundation/scripted-service';
import { testCore } from '../foundation/test-core';
import type { memoryPlatform } from '../platform/memory-platform';
import { SupportHubChatHost } from './support-hub-chat-host';

type MemoryPlatform = ReturnType<typeof memoryPlatform>;

interface PlayedMessage {
  readonly id: number;
  readonly mine: boolean;
  readonly content: string;
  readonly sentAt: string;
  readonly status: string;
  readonly attachments: readonly object[];
}

const path = '/api/support/v1';
const pageSize = 50;

/**
 * Support in memory, for tests, and a family that talks to it. Its connection is as good as `network` says. Stub the
 * global `fetch` with the one that this gives.
 */
export function playedSupport({ platform, core: before }: { readonly platform?: MemoryPlatform; readonly core?: Core } = {}) {
  const network = {
    /** Milliseconds until an answer begins. */
    delay: () => 0,
    /** Whether the next request doesn't arrive, or its answer gets lost after it did. */
    fault: (): 'none' | 'request' | 'answer' => 'none',
  };
  const features = { attachments: true, sse: true, transcription: true };
  const messages: PlayedMessage[] = [];
  const streams = new Set<ReadableStreamDefaultController<Uint8Array>>();
  let lastId = 0;
  let read = 0;

  const tell = (event: object) => {
    for (const stream of streams) stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`));
  };
  const write = (mine: boolean, content: string, attachments: readonly object[] = []): PlayedMessage => {
    lastId += 1;
    const message = { id: lastId, mine, content, sentAt: new Date().toISOString(), status: 'NORMAL', attachments };
    messages.push(message);
    tell({ type: 'NEW_MESSAGE', data: { ...message, messageId: lastId, conversationId: 1, sentTime: message.sentAt } });
    return message;
  };
  const change = (type: string, id: number, replacement: readonly PlayedMessage[]) => {
    const place = messages.findIndex((message) => message.id === id);
    if (place < 0) return;
    messages.splice(place, 1, ...replacement);
    tell({ type, data: { conversationId: 1, messageId: id } });
  };

  const service = scriptedService({
    [`GET ${path}/conversation`]: () => ({ id: 1, unreadCount: messages.filter(({ id, mine }) => !mine && id > read).length }),
    [`GET ${path}/conversation/messages`]: ({ query }) => {
      const after = query.get('afterMessageId');
      const before = Number(query.get('beforeMessageId') ?? Infinity);
      const found = messages.filter(({ id }) => (after === null ? id < before : id > Number(after)));
      const page = after === null ? found.slice(-pageSize) : found.slice(0, pageSize);
      return { messages: page, hasMore: found.length > page.length, nextBeforeMessageId: page[0]?.id };
    },
    [`POST ${path}/conversation/messages`]: ({ body }) => write(true, (body as { readonly content: string }).content),
    [`POST ${path}/conversation/read`]: () => {
      read = lastId;
      return null;
    },
    [`GET ${path}/events`]: () => {
      let left = () => {};
      const body = new ReadableStream<Uint8Array>({
        start(stream) {
          streams.add(stream);
          left = () => streams.delete(stream);
          stream.enqueue(new TextEncoder().encode('data: {"type":"CONNECTED"}\n\n'));
        },
        cancel: () => left(),
      });
      return new Response(body);
    },
  });

  const wait = () => new Promise((resolve) => setTimeout(resolve, network.delay()));
  const fetch: typeof globalThis.fetch = async (input, init) => {
    const fault = network.fault();
    await wait();
    if (fault === 'request') throw new TypeError('Not sent');
    const answer = await service.fetch(input as string, init);
    await wait();
    if (fault === 'answer') throw new TypeError('Lost');
    init?.signal?.throwIfAborted();
    return answer;
  };

  const device = testCore({
    'POST /api/support/session': () => ({
      accessToken: 'token',
      apiBaseUrl: 'https://support.test/',
      expiresInSeconds: 600,
      apiVersion: 1,
      features,
    }),
  });
  device.switches.supportEntry = true;
  const { records, noteUnsent } = before ?? device.core;
  const core = { ...device.core, platform: platform ?? device.platform, records, noteUnsent };
  const unread = new Store(0);
  return {
    ...device,
    platform: platform ?? device.platform,
    ...service,
    fetch,
    network,
    features,
    messages,
    unread,
    host: new SupportHubChatHost(core, unread),
    /** Signs out. */
    signOut: device.leave,
    say: (content: string, attachments?: readonly object[]) => write(false, content, attachments),
    recall: (id: number) => {
      const message = messages.find((one) => one.id === id);
      if (message) change('MESSAGE_RECALLED', id, [{ ...message, content: '', status: 'RECALLED', attachments: [] }]);
    },
    remove: (id: number) => change('MESSAGE_DELETED_FOR_ME', id, []),
    /** Breaks every stream, or silently stops sending on it. */
    cut(silently: boolean) {
      for (const stream of streams) if (!silently) stream.error(new TypeError('Cut'));
      streams.clear();
    },
  };
}
