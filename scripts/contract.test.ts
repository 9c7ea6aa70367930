import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { modules as modulesOfService } from '../backend/practice/modules';
import { staticApp } from '../backend/server/static-app';
import { testService } from '../backend/test-service';
import { supportedAppLocales } from '../src/l10n/locale';
import { modules } from '../src/practice/modules';

/* Tables that the app and its development service each have for themselves. */

test('both list the same kinds of exercises in the same order: else the app shows no statistics', () => {
  const inApp = Object.entries(modules).map(([code, { group, recordedAs }]) => ({ code, group, recordedAs }));
  const served = modulesOfService.map(({ code, group, title }) => ({ code, group, recordedAs: title['zh-Hans'] }));
  expect(served).toEqual(inApp);
});

test('the service has its guide for parents in every language of the app', async () => {
  const { ask } = testService();
  const guides = await Promise.all(
    supportedAppLocales.map(async (locale) => (await ask(`/api/v1/product-guide?language=${locale}`)).body.data),
  );
  expect(guides.map(({ language }) => language)).toEqual(supportedAppLocales);
  expect(new Set(guides.map(({ body }) => body)).size).toBe(guides.length);
});

test.each(['nginx.conf', 'Caddyfile'])('%s protects the app with the same headers as the development service', async (file) => {
  const configuration = readFileSync(`scripts/site/${file}`, 'utf8').replaceAll('"', '').toLowerCase();
  const { headers } = await staticApp('scripts/site').request('/');
  const safeguards = ['content-security-policy', 'referrer-policy', 'x-content-type-options'];
  for (const name of safeguards) expect(configuration).toContain(`${name} ${headers.get(name)}`);
});
