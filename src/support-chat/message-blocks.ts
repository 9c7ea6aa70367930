import { compareMessagesNewestFirst, type SupportChatMessage } from './messages';

/** About so many messages are drawn, measured and remembered together. */
const usualSize = 50;

/**
 * Long histories in blocks, the oldest first. Each border belongs to its message and to nothing else, so it stays where
 * it is whatever comes before or after: a new message changes the last block alone.
 */
export function blocksOf(messages: readonly SupportChatMessage[]): readonly (readonly SupportChatMessage[])[] {
  const blocks: SupportChatMessage[][] = [];
  for (const message of messages.toSorted(compareMessagesNewestFirst).toReversed()) {
    const last = blocks.at(-1);
    if (last && !beginsBlock(message)) last.push(message);
    else blocks.push([message]);
  }
  return blocks;
}

/** Scattered, because the numbers of one conversation may all be even, or end alike. */
function beginsBlock({ messageId }: SupportChatMessage): boolean {
  return (Math.imul(Number(messageId.slice(-9)), 0x9e3779b1) >>> 16) % usualSize === 0;
}
