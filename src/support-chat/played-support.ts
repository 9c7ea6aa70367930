import { Store } from '../base/store';
import { delay } from '../base/timing';
import type { Core } from '../foundation/core';
import { scriptedService } from '../foundation/scripted-service';
import { testCore } from '../foundation/test-core';
import type { memoryPlatform } from '../platform/memory-platform';
import { parseAttachment } from './messages';
import { SupportHubChatHost } from './support-hub-chat-host';

type MemoryPlatform = ReturnType<typeof memoryPlatform>;

interface PlayedMessage {
  readonly id: number;
  readonly mine: boolean;
  readonly content: string;
  readonly sentAt: string;
  readonly status: string;
  readonly attachments: readonly { readonly name: string }[];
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
    /** What the stream says of a new message: the message itself, only that there is one, or nothing of it. */
    announcement: 'NEW_MESSAGE' as 'NEW_MESSAGE' | 'MESSAGE_CREATED' | 'HEARTBEAT',
  };
  const features = { attachments: true, sse: true, transcription: true };
  const messages: PlayedMessage[] = [];
  /** All that the family has sent, also what was taken back. */
  const received: string[] = [];
  const uploaded = new Map<number, { readonly name: string }>();
  const streams = new Set<ReadableStreamDefaultController<Uint8Array>>();
  let lastId = 0;
  let read = 0;

  const tell = (event: object) => {
    for (const stream of streams) stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`));
  };
  const write = (mine: boolean, content: string, attachments: PlayedMessage['attachments'] = []): PlayedMessage => {
    lastId += 1;
    const message = { id: lastId, mine, content, sentAt: new Date().toISOString(), status: 'NORMAL', attachments };
    messages.push(message);
    tell({ type: network.announcement, data: { ...message, messageId: lastId, conversationId: 1, sentTime: message.sentAt } });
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
    [`POST ${path}/conversation/messages`]: ({ body }) => {
      const { content = '', attachmentIds = [] } = body as {
        readonly content?: string;
        readonly attachmentIds?: readonly number[];
      };
      const attachments = attachmentIds.flatMap((id) => uploaded.get(id) ?? []);
      received.push(content, ...attachments.map(({ name }) => name));
      return write(true, content, attachments);
    },
    [`POST ${path}/conversation/attachments`]: ({ body }) => {
      const attachment = { ...(body as { readonly name: string }), id: uploaded.size + 1, mime: 'image/jpeg', sizeBytes: 1 };
      uploaded.set(attachment.id, attachment);
      return attachment;
    },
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

  const fetch: typeof globalThis.fetch = async (input, init) => {
    const wait = async () => {
      await delay(network.delay(), init?.signal ?? undefined);
      init?.signal?.throwIfAborted();
    };
    const fault = network.fault();
    await wait();
    if (fault === 'request') throw new TypeError('Not sent');
    const answer = await service.fetch(input as string, init);
    await wait();
    if (fault === 'answer') throw new TypeError('Lost');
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
  const host = new SupportHubChatHost(core, unread);
  // The browser alone can tell how much of a file has been sent.
  host.api.uploadSupportAttachment = ({ name }, _, signal) =>
    host.api.client.post('/conversation/attachments', { name }, parseAttachment, { signal });
  return {
    ...device,
    platform: platform ?? device.platform,
    ...service,
    fetch,
    network,
    features,
    messages,
    received,
    unread,
    host,
    /** Signs out. */
    signOut: device.leave,
    say: (content: string, attachments?: PlayedMessage['attachments']) => write(false, content, attachments),
    recall: (id: number) => {
      const message = messages.find((one) => one.id === id);
      if (message) change('MESSAGE_RECALLED', id, [{ ...message, content: '', status: 'RECALLED', attachments: [] }]);
    },
    remove: (id: number) => change('MESSAGE_DELETED_FOR_ME', id, []),
    /** Breaks every stream, or silently stops sending on it. */
    cut: (silently: boolean) => {
      for (const stream of streams) if (!silently) stream.error(new TypeError('Cut'));
      streams.clear();
    },
  };
}
