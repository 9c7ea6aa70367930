import { expect, test } from 'vitest';
import { decideUpdate, readReleaseInfo } from './release';

const offered = (target: string) => ({ forced: false, target });
const forced = (target: string | null) => ({ forced: true, target });

test.each([
  ['1.0.24', '1', { latestVersion: '1.0.24', latestBuildNumber: 2 }, offered('1.0.24+2')],
  ['1.0.24', '1', { latestVersion: '1.0.24+3' }, offered('1.0.24+3')],
  ['1.0.24', '1', { latestVersion: '1.0.24+3', latestPlatformBuildNumber: '7' }, offered('1.0.24+7')],
  ['1.0.24', '5', { latestVersion: '1.0.24+3' }, null],
  ['1.2', '', { latestVersion: '1.2.0', latestBuildNumber: 9 }, null],
  ['1.10.0', '1', { latestVersion: '1.9.9' }, null],
  ['1.3.0-beta', '1', { latestVersion: '1.3.0' }, null],
  ['1.0.0', '1', { minVersion: '1.1' }, forced('1.1')],
  ['1.0.0', '1', { minVersion: '1.0.0', minPlatformBuildNumber: 4, latestVersion: '2.0' }, forced('1.0.0+4')],
  ['1.2.0', '1', { minVersion: '1.1', latestVersion: '2.0' }, offered('2.0')],
  ['1.0.0', '1', { title: 'News' }, null],
  ['', '1', { latestVersion: '2.0' }, null],
])('version %s+%s and %o', (version, build, release, decision) => {
  const read = readReleaseInfo({ readRemoteConfigObject: (key) => (key === 'client.update.web' ? release : null) }, 'Web');
  const decided = read && decideUpdate(read, { version, build });
  expect(decided && { forced: decided.forced, target: decided.target }).toEqual(decision);
});
