import { expect, test } from 'vitest';
import { HostError, MissingHostError } from '../platform/host-channels';
import { isSecureStorageUnavailableError } from './secure-storage-errors';

test.each([
  [new MissingHostError('storage', 'read'), true],
  [new HostError('UNSUPPORTED_PLATFORM'), true],
  [new HostError('read', 'failed', 'MissingPluginException(no store)'), true],
  [new HostError('read', 'failed'), false],
  [undefined, false],
])('%s tells that the device has no secure store: %s', (error, expected) => {
  expect(isSecureStorageUnavailableError(error)).toBe(expected);
});
