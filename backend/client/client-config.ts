/*
 * Answers one route with the app's settings. The built-in values are overlaid with those of the
 * data folder's file on every request, each value is labelled with its type, and the whole set is
 * hashed into a version. That version is compared with what the client already holds, so an
 * unchanged set costs only an empty 304.
 */
import { createHash } from 'node:crypto';
import { Hono } from 'hono';
import { version } from '../../package.json';
import type { Backend } from '../backend';
import { answer, isKnown } from '../server/answers';
import { anyObject } from '../server/checks';
import { editedFile } from '../server/edited-file';

type Values = Readonly<Record<string, unknown>>;

/** What holds as long as the file says nothing else. */
const defaults: Values = {
  'fennostrada.application.enabled': true,
  'fennostrada.application.readOnly': false,
  'fennostrada.application.message': '',
  'fennostrada.reader.enabled': true,
  'fennostrada.learning.enabled': true,
  'fennostrada.practice.enabled': true,
  'fennostrada.statistics.enabled': true,
  'fennostrada.support.entry.enabled': true,
  'app.logs.client.enabled': true,
  'app.logs.client.level': 'error',
  'client.storeReview': { enabled: true },
  'client.update.web': { latestVersion: version },
  'client.update.android': { marketUrl: 'market://details?id=com.quenmarsh.fennostrada' },
  'client.update.harmony': { marketUrl: 'store://appgallery.huawei.com/app/detail?id=com.quenmarsh.fennostrada' },
  'login.entry.policy.v1': {
    schemaVersion: 1,
    entries: [
      { provider: 'sms', placement: 'primary', mode: 'enabled' },
      { provider: 'wechat', placement: 'primary', mode: 'nativeOnly' },
      { provider: 'apple', placement: 'primary', mode: 'nativeOnly' },
      { provider: 'huawei', placement: 'primary', mode: 'nativeOnly' },
    ],
  },
};

/** The switches that a developer changes while the service runs. */
const offered = ['fennostrada.application.enabled', 'fennostrada.application.readOnly', 'fennostrada.application.message'];

const secondsToLive = 60;

/**
 * Null and arrays count as `JSON` too, since `typeof` calls both objects. Whatever is neither
 * object, string nor boolean ends up as `NUMBER`.
 */
function typeOf(value: unknown): string {
  if (typeof value === 'object') return 'JSON';
  return typeof value === 'string' ? 'STRING' : typeof value === 'boolean' ? 'BOOLEAN' : 'NUMBER';
}

/** The app's switches and settings. `client-config.json` in the data folder overrides the defaults, at once. */
export function clientConfig({ dataFolder }: Backend): Hono {
  const first = () => Object.fromEntries(offered.map((key) => [key, defaults[key]]));
  const overrides = editedFile<Values>(dataFolder, 'client-config.json', first, anyObject, {});

  return new Hono().get('/api/config/client', (c) => {
    // The later spread wins key by key and nothing is merged deeper: an override of
    // `client.storeReview` replaces the whole object. Keys without a default are sent as well.
    const values = Object.entries({ ...defaults, ...overrides() });
    const configs = Object.fromEntries(values.map(([key, value]) => [key, { value, type: typeOf(value) }]));
    // Depends on the content alone, so equal settings keep their version across restarts. The
    // order of the keys counts too, because the JSON text is what is hashed.
    const version = createHash('sha256').update(JSON.stringify(configs)).digest('hex').slice(0, 16);
    c.header('Cache-Control', 'no-cache');
    return isKnown(c, `"${version}"`) ? c.body(null, 304) : answer(c, { configs, version, ttl: secondsToLive });
  });
}
