/*
 * Checks which places to rate the app follow from the settings, and which of them is opened. The
 * first table turns settings into an ordered list of targets, while the launch tests run against
 * scripted host methods and a recorded external opener. Together they fix the order of the places
 * and what happens when one of them fails.
 */
import { expect, test } from 'vitest';
import { HostError, scriptedHostChannels, type HostMethod } from '../platform/host-channels';
import { launchStoreReview, parseLenientBool, readStoreReviewConfig, storeReviewTargets } from './store-review';

type Values = Readonly<Record<string, object>>;

/**
 * Stands for the settings store with a plain object; a missing key reads as null.
 */
const entryOf = (values: Values, platform: string) =>
  readStoreReviewConfig(
    { readRemoteConfigObject: (key) => (values[key] as Record<string, unknown> | undefined) ?? null },
    platform,
  );

const review = { enabled: 'Yes' };
const market = 'market://details?id=app';

// Null means that there is no entry at all, an empty list that there is an entry but no address to
// open. In the App Store row the existing mt=8 has to survive when the review action is added.
test.each<[string, string, Values, readonly string[] | null]>([
  ['nothing of it', 'android', {}, null],
  ['nothing in it', 'android', { 'client.storeReview': {} }, null],
  [
    'a page of reviews',
    'web',
    { 'client.storeReview': { ...review, reviewUrl: ' https://a.test/rate ' } },
    ['review https://a.test/rate'],
  ],
  ['no place for a browser', 'web', { 'client.storeReview': review, 'client.update.android': { marketUrl: market } }, []],
  [
    'a store, and a web page that is a package',
    'android',
    { 'client.storeReview': review, 'client.update.android': { marketUrl: market, storeWebUrl: 'https://a.test/app.APK' } },
    [`store ${market}`],
  ],
  [
    'an App Store',
    'ios',
    {
      'client.storeReview': review,
      'client.update.ios': { appStoreUrl: 'https://s.test/a?mt=8', storeWebUrl: 'https://a.test/app' },
    },
    ['review https://s.test/a?mt=8&action=write-review', 'store https://s.test/a?mt=8', 'fallback https://a.test/app'],
  ],
])('the places to rate the app follow from the operators’ settings: %s', (_, platform, values, expected) => {
  const entry = entryOf(values, platform);
  expect(entry && storeReviewTargets(entry).map(({ kind, value }) => `${kind} ${value}`)).toEqual(expected);
});

test('a switch may be written in many ways', () => {
  expect(['Yes', ' ON ', '1', 1, true].map(parseLenientBool)).toEqual([true, true, true, true, true]);
  expect(['0', 'no', 0, false, undefined, {}].map(parseLenientBool)).toEqual([false, false, false, false, false, false]);
});

/**
 * Returns the status, followed by the addresses that went to the external opener. What the host
 * opened itself leaves no address in the list.
 */
async function launch(methods: Readonly<Record<string, HostMethod>>, entry = {}, store = 'official', opens = false) {
  const opened: string[] = [];
  const { status } = await launchStoreReview(
    { enabled: true, reviewUrl: null, storeUrl: market, fallbackUrl: 'https://a.test/', ...entry },
    {
      platform: 'android',
      store,
      host: scriptedHostChannels({ app_store_review: methods }),
      // Notes the address first, then answers with the value of opens.
      openExternally: async (address) => (opened.push(address), opens),
    },
  );
  return [status, ...opened];
}

test('the first place that opens is taken', async () => {
  const yes = () => true;
  const no = () => false;
  expect(await launch({ openStoreReview: () => ({ handled: true, status: 'openedReview' }) })).toEqual(['openedReview']);
  // A store that doesn't handle the request leaves the same target to openMarket.
  expect(await launch({ openStoreReview: () => ({ handled: false }), openMarket: yes })).toEqual(['openedStore']);
  expect(await launch({ openMarket: no }, {}, 'official', true)).toEqual(['openedStore', market]);
  const broken = () => Promise.reject(new HostError('gone'));
  // After a failure in the store's own route, the store address isn't tried by openMarket; the
  // next target is, hence openedFallback.
  expect(await launch({ openStoreReview: broken, openMarket: yes })).toEqual(['openedFallback']);
  // Each target is offered to the host and then to the external opener, so both addresses are
  // listed in order.
  expect(await launch({ openMarket: no })).toEqual(['failed', market, 'https://a.test/']);
  // The same address fails for an app from Xiaomi's store, without reaching an opener, and opens
  // for one from another store.
  const comments = { reviewUrl: 'market://comments?id=app', storeUrl: null, fallbackUrl: null };
  expect(await launch({ openMarket: yes }, comments, 'xiaomi')).toEqual(['failed']);
  expect(await launch({ openMarket: yes }, comments)).toEqual(['openedReview']);
  expect(await launch({}, { enabled: false })).toEqual(['disabled']);
});
