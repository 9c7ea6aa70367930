import { expect, test } from 'vitest';
import { laterRooms } from './later-rooms';
import type { Room } from './room';

test('rooms whose script did not arrive are fetched again, and once they are open they prepare their pages themselves', async () => {
  let tries = 0;
  const said: string[] = [];
  const room: Room = {
    pages: { word: { draw: () => null, load: async () => undefined, prepare: async ({ wordKey }) => said.push(wordKey) } },
    sayGoodbye: async () => void said.push('goodbye'),
  };
  const later = laterRooms(
    async () => {
      if (++tries === 1) throw new Error('offline');
      return [{}, room];
    },
    { word: { prepare: async ({ wordKey }) => said.push(`${wordKey}, early`) } },
  );
  await expect(later.pages?.word?.load()).rejects.toThrow('offline');
  const prepare = (wordKey: string) => later.pages?.word?.prepare?.({ wordKey, opened: undefined, location: '/' } as never);
  void prepare('dog');
  await later.pages?.word?.load();
  void prepare('cat');
  await Promise.resolve();
  await later.sayGoodbye?.();
  expect([tries, ...said]).toEqual([2, 'dog, early', 'dog', 'cat', 'goodbye']);
});
