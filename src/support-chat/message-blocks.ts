import { compareMessagesNewestFirst, type SupportChatMessage } from './messages';

const fullBlock = 50;

/** The messages in blocks, the oldest first. A new message changes only the last block, and older messages change none. */
export function blocksOf(messages: readonly SupportChatMessage[]): readonly (readonly SupportChatMessage[])[] {
  const blocks: SupportChatMessage[][] = [];
  for (const message of messages.toSorted(compareMessagesNewestFirst).toReversed()) {
    const last = blocks.at(-1);
    if (last && !message.beginsBlock) last.push(message);
    else blocks.push([message]);
  }
  return blocks;
}

/** Lets the newest message begin a block when the last one is full. Takes and gives the newest first. */
export function withNewBlock(messages: readonly SupportChatMessage[]): readonly SupportChatMessage[] {
  const last = messages.slice(0, fullBlock);
  const [newest] = last;
  if (!newest || last.length < fullBlock || last.some(({ beginsBlock }) => beginsBlock)) return messages;
  return [{ ...newest, beginsBlock: true }, ...messages.slice(1)];
}
