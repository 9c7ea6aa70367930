import { expect, test } from 'vitest';
import { laterRooms } from './later-rooms';
import type { Room } from './room';

test('rooms whose script did not arrive are fetched again, and once they are open, never more', async () => {
  let tries = 0;
  const said: string[] = [];
  const room: Room = {
    pages: { word: { draw: () => null, load: async () => undefined, prepare: ({ wordKey }) => void said.push(wordKey) } },
    sayGoodbye: async () => void said.push('goodbye'),
  };
  const later = laterRooms(
    async () => {
      if (++tries === 1) throw new Error('offline');
      return [{}, room];
    },
    { word: {} },
  );
  await expect(later.pages?.word?.load()).rejects.toThrow('offline');
  await later.pages?.word?.load();
  later.pages?.word?.prepare?.({ wordKey: 'cat', opened: undefined, location: '/' } as never);
  await Promise.resolve();
  await later.sayGoodbye?.();
  expect([tries, ...said]).toEqual([2, 'cat', 'goodbye']);
});
