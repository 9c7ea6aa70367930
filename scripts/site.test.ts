import { spawnSync } from 'node:child_process';
import { expect, test } from 'vitest';

test('a build with which the app would start for no family ends with the reason', () => {
  const env = { ...process.env, FENNOSTRADA_ENVIRONMENT: 'production', FENNOSTRADA_API_BASE_URL: 'https://elsewhere.com' };
  const { status, stderr } = spawnSync(process.execPath, ['scripts/site.mjs'], { env, encoding: 'utf8' });
  expect([status, stderr]).toEqual([1, expect.stringContaining('remove FENNOSTRADA_API_BASE_URL')]);
});
