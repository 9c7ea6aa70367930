import { expect, test } from 'vitest';
import { integer } from '../base/json';
import { ApiRequestError } from '../foundation/api';
import { Setting } from '../foundation/setting';
import { testCore } from '../foundation/test-core';
import { requestCode } from './code-entry';

test.each([
  ['counts as sent when one has just gone to this number', 30_000, true, true],
  ['has failed when one has just gone to another number', 30_000, false, false],
  ['has failed when the last one is long past', 90_000, true, false],
])('a code that the service refuses to send %s', async (_, age, sameNumber, sent) => {
  const last = new Setting(testCore({}).core.records, 'last', integer, 0);
  await last.change(Date.now() - age);
  const refuse = () => Promise.reject(new ApiRequestError('badResponse', { status: 429 }));
  const outcome = requestCode(refuse, last, sameNumber).then(
    () => true,
    () => false,
  );
  expect(await outcome).toBe(sent);
});
