import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

function buildSite(settings: Readonly<Record<string, string>> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'site-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const env = { ...process.env, FENNOSTRADA_ENVIRONMENT: 'production', ...settings };
  return { folder, ...spawnSync(process.execPath, ['scripts/site.mjs', folder], { env, encoding: 'utf8' }) };
}

test.each([
  [{ FENNOSTRADA_API_BASE_URL: 'https://elsewhere.com' }, 'remove FENNOSTRADA_API_BASE_URL'],
  [{ FENNOSTRADA_ENVIRONMENT: 'staging' }, 'Unset it'],
])('a build that is of no use to families ends with the reason: %j', (settings, reason) => {
  const { status, stderr } = buildSite(settings);
  expect([status, stderr]).toEqual([1, expect.stringContaining(reason)]);
});

test('what is published runs at full speed, and names no folder of the machine that built it', () => {
  const { folder, status } = buildSite({ NODE_ENV: 'development' });
  expect(status).toBe(0);
  const scripts = readdirSync(join(folder, 'app/assets')).filter((name) => name.endsWith('.js'));
  const read = (name: string) => readFileSync(join(folder, 'app/assets', name), 'utf8');
  expect(scripts.length).toBeGreaterThan(20);
  expect(scripts.filter((name) => read(name).includes('jsxDEV') || read(name).includes(resolve('.')))).toEqual([]);
});
