import { beforeAll, expect, test } from 'vitest';
import { loadTexts, showTexts } from '../l10n/texts';
import { formatByteSize, isImageAttachment, safeTypeOf, sanitizeFileName, uploadContentTypeFor } from './attachment-kinds';
import { blocksOf, withNewBlock } from './message-blocks';
import { formatMessageTime, timeLabelWanted } from './message-time';
import { parseEventMessage, parseHistoryMessage, parseMessageAction, type SupportChatMessage } from './messages';
import { mergePrefillAndDraft } from './support-draft-store';

beforeAll(async () => {
  await showTexts('en');
  await loadTexts('support-chat');
});

test.each([
  ['2024-05-06T09:05', '09:05'],
  ['2024-05-05T23:59', 'Yesterday 23:59'],
  ['2024-03-03T14:00', '03-03 14:00'],
  ['2023-03-03T14:00', '2023-03-03 14:00'],
])('a message of %s says %s', (sent, told) => {
  const text = { yesterdayAt: ({ time }: { time: string }) => `Yesterday ${time}` };
  expect(formatMessageTime(Date.parse(sent), text, new Date('2024-05-06T10:00'))).toBe(told);
});

test('the newest message tells its time, and so does each that was followed by five minutes of silence', () => {
  const minute = 60_000;
  expect([timeLabelWanted(0, null), timeLabelWanted(0, 5 * minute), timeLabelWanted(0, 5 * minute - 1)]).toEqual([
    true,
    true,
    false,
  ]);
});

test('a message reads the same from the history and from the stream of events', () => {
  const attachments = [{ id: 5, kind: 'image' }];
  expect(parseHistoryMessage({ id: 7, mine: true, sentAt: '2024-05-06T10:00:00Z', attachments })).toEqual(
    parseEventMessage({ id: 7, conversationId: 1, senderRole: ' customer', sentAt: '2024-05-06T10:00:00Z', attachments }),
  );
  expect(parseHistoryMessage({ id: 12345678901234567890n }).messageId).toBe('12345678901234567890');
  expect(() => parseEventMessage({ messageId: 1, conversationId: 2 })).toThrow('sentTime');
  expect([parseMessageAction({ conversationId: 1, messageId: 2 }), parseMessageAction({ messageId: 2 })]).toEqual(['2', null]);
});

test('files are named, sized and typed so that nothing in them can run', () => {
  expect([1023, 1536, 10_485_760].map(formatByteSize)).toEqual(['1023 B', '1.5 KB', '10.0 MB']);
  expect(['A.JPG', 'a.heic', 'jpg'].map(uploadContentTypeFor)).toEqual(['image/jpeg', undefined, 'image/jpeg']);
  expect(['image/png', 'audio/mp4; codecs=a', 'image/svg+xml', 'text/html'].map(safeTypeOf)).toEqual([
    'image/png',
    'audio/mp4',
    'application/octet-stream',
    'application/octet-stream',
  ]);
  expect(sanitizeFileName('../re:port\u202Efdp.exe')).toBe('.._re_port_fdp.exe');
  expect(['image/png', 'image/svg+xml'].map((mime) => isImageAttachment({ kind: 'file', mime }))).toEqual([true, false]);
});

test.each([
  ['', 'About my order', 'About my order\n\n'],
  ['I wait.', ' About my order ', 'About my order\n\nI wait.'],
  ['About my order: I wait.', 'About my order', 'About my order: I wait.'],
])('a draft of "%s" and the words "%s" stand together', (draft, initial, merged) => {
  expect(mergePrefillAndDraft(draft, initial)).toBe(merged);
});

test('the blocks of a long list stay as they are when messages are added before or after them', () => {
  const message = (index: number) => parseHistoryMessage({ id: index + 1, sentAt: new Date(index * 1000).toISOString() });
  let messages: readonly SupportChatMessage[] = [];
  for (let index = 0; index < 120; index += 1) messages = withNewBlock([message(index), ...messages]);
  const blocks = blocksOf(messages);
  expect(blocks.map(({ length }) => length)).toEqual([49, 50, 21]);
  const more = blocksOf([message(120), ...messages]);
  expect(more.map((block, index) => block.every((one, place) => one === blocks[index]?.[place]))).toEqual([true, true, false]);
});
