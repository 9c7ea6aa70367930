/*
 * Tests the promotion readers with one fault at a time, then follows a single promotion through
 * being new, seen and published again. The second part works on preferences in memory, where seen
 * promotions leave records that belong to one account. Its steps build on each other, so their
 * order matters.
 */
import { describe, expect, test } from 'vitest';
import { testCore } from '../foundation/test-core';
import { parsePromotionActivityDetail, parsePromotionCatalog } from './promotion';
import { Promotions } from './promotions';
import { forgetSubject } from './subject-key';

/**
 * The smallest activity the readers accept. Each faulty case spreads its fault over this one, so
 * nothing else can be the reason for the error.
 */
const activity = { activityCode: 'summer_2024', title: 'Summer', summary: 'Read outside', state: 'ACTIVE' };
const catalog = (...items: readonly unknown[]) => ({ schemaVersion: 1, items });

describe('the list of promotions', () => {
  test.each([
    [{ schemaVersion: 2, items: [] }, 'Unsupported promotion schema version: 2'],
    [{ schemaVersion: '1', items: [] }, 'schemaVersion must be an integer'],
    [{ schemaVersion: 1, items: {} }, 'Promotion items must be an array'],
    [catalog(7), 'items[] must be an object'],
    [[], '活动目录响应格式异常'],
  ])('%j is refused', (document, message) => expect(() => parsePromotionCatalog(document)).toThrow(message));

  test.each([
    [{ activityCode: ' summer' }, 'activityCode has an invalid format'],
    [{ title: ' ' }, 'title must be a non-empty string'],
    [{ badge: '' }, 'badge must be a non-empty string when present'],
    [{ state: 'active' }, 'Unknown promotion state: active'],
    [{ startsAt: '2024-06-01T00:00:00+08:00' }, 'startsAt must be a UTC timestamp'],
    [{ endsAt: 'noonZ' }, 'endsAt is invalid'],
    [{ promptRevision: 1.5 }, 'promptRevision must be a non-negative integer'],
    [
      { promptPolicy: { enabled: true, triggers: [], cooldownHours: 0, maxShows: 1 } },
      'promptPolicy.triggers must be a non-empty',
    ],
    [{ promptPolicy: { enabled: true, triggers: ['a'], cooldownHours: 0, maxShows: 0 } }, 'promptPolicy limits are out of range'],
  ])('one activity with %j refuses all', (fault, message) => {
    // A good activity comes first, to show that it isn't returned on its own when the second one
    // is refused.
    expect(() => parsePromotionCatalog(catalog(activity, { ...activity, ...fault }))).toThrow(message);
  });
});

// The limits are tested one step beyond: 21 items where 20 are allowed, and 501 characters where
// 500 are.
test.each([
  [{ noticeItems: Array.from({ length: 21 }, (_, index) => `${index}`) }, 'noticeItems must be an array up to 20 items'],
  [{ noticeItems: ['a', 'x'.repeat(501)] }, 'noticeItems[1] must be a non-empty string up to 500 characters'],
  [{ noticeItems: ['a', 'a'] }, 'noticeItems must not contain duplicates'],
  [{ content: { format: 'markdown', body: 'a' } }, 'Unsupported promotion content format: markdown'],
])('an activity with %j is refused', (fault, message) => {
  expect(() => parsePromotionActivityDetail({ ...activity, ...fault })).toThrow(message);
});

test('an activity is new until the guardian has seen it in the list, and again when it is published once more', async () => {
  // The answer reads offer.items at each request, so replacing the array later acts like a new
  // publication.
  const offer = {
    items: [
      { ...activity, activityCode: 'old', state: 'ENDED' },
      { ...activity, promptRevision: 3 },
    ],
  };
  const { core, platform } = testCore({ 'GET /api/v1/promotions': () => catalog(...offer.items) });
  const promotions = new Promotions(core);
  await promotions.catalog.load();
  expect(promotions.hasUnseenActivePromotion).toBe(true);
  await promotions.markCatalogSeen(promotions.catalog.state.get().content ?? []);
  expect(promotions.hasUnseenActivePromotion).toBe(false);
  // Only the active promotion leaves a record. The key ends in its code and revision, summer_2024
  // and 3 with an encoded colon between them, so a higher revision has no record yet and counts as
  // new.
  expect([...platform.preferences.values.keys()]).toEqual([
    'prompt_receipt/fennostrada/production%7Chttps%3A%2F%2Fservice.test%7CCN%7C7/fennostrada.promotion.activity/summer_2024%3A3',
  ]);
  // Seen by one account is not seen by the next.
  const next = new Promotions({ ...core, userId: '8' });
  // The other account shares the same preferences, so only the user id in the key keeps the two
  // apart.
  await next.catalog.load();
  expect(next.hasUnseenActivePromotion).toBe(true);
  // Same code, but revision 4 in place of 3.
  offer.items = [{ ...activity, promptRevision: 4 }];
  await promotions.catalog.load();
  expect(promotions.hasUnseenActivePromotion).toBe(true);
  // A damaged field of a record leaves the others as they are.
  const [[key = ''] = []] = platform.preferences.values;
  const again = key.replace('%3A3', '%3A4');
  // firstShownAt is a bare number while acknowledgedAt is a timestamp in text. The latter alone
  // must be enough for the promotion to count as seen.
  platform.preferences.values.set(again, JSON.stringify({ firstShownAt: 7, acknowledgedAt: '2024-06-01T00:00:00Z' }));
  // Nothing is loaded between writing the record and this check, so the getter has to look at the
  // stored records each time.
  expect(promotions.hasUnseenActivePromotion).toBe(false);
  // Removed again so that exactly one record, that of revision 3, is left for the counts below.
  platform.preferences.values.delete(again);

  // Forgetting another user must leave this record alone. Only the call for the account that owns
  // it empties the store.
  await forgetSubject({ ...core, userId: '77' });
  expect(platform.preferences.values.size).toBe(1);
  await forgetSubject(core);
  expect(platform.preferences.values.size).toBe(0);
});
