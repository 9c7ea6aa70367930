import { expect, test } from 'vitest';
import { SessionRooms } from './session-rooms';

test('a room that fails at a sign-out does not keep the others from sending', async () => {
  const said: string[] = [];
  const rooms = new SessionRooms(
    () => [
      { pages: {}, sayGoodbye: () => Promise.reject(new Error('no connection')) },
      {
        pages: {},
        async sayGoodbye() {
          await new Promise((later) => setTimeout(later));
          said.push('all of it');
        },
      },
    ],
    new AbortController().signal,
  );
  await expect(rooms.sayGoodbye()).rejects.toThrow('no connection');
  expect(said).toEqual(['all of it']);
});
