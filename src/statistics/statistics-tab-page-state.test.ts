import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { Store } from '../base/store';
import { testCore } from '../foundation/test-core';
import { emptyWordbook, type Wordbook } from '../words/wordbook';
import { StatisticsTabPageState } from './statistics-tab-page-state';
import { statisticsAnswer } from './test-statistics';

const grandson = { shareId: 'aaaa', userId: 8, displayName: 'Leo' };
const unavailable = () => Response.json({ errorCode: 'STATISTICS_SHARE_UNAVAILABLE' }, { status: 404 });

function statisticsPage(request: Partial<{ target: string; viewer: string; environment: string }> = {}) {
  const answers: Parameters<typeof testCore>[0] = {
    'GET /api/v1/learning/statistics/sharing': () => ({ viewing: [grandson], viewers: [] }),
    'GET /api/v1/learning/statistics': ({ query }) => ({
      ...statisticsAnswer(Number(query.get('days'))),
      ...(query.has('shareId') && { shareId: query.get('shareId') }),
    }),
  };
  const { core, requests } = testCore(answers);
  const wordbook = new Store<Wordbook>(emptyWordbook);
  const needs = { ...core, wordbook, flushActivity: async () => undefined };
  const viewer = new StatisticsTabPageState(needs, { target: null, viewer: '7', environment: 'development', ...request });
  const state = () => viewer.state.get();
  const lists = () => viewer.sharingLists.state.get();
  const asked = () => requests.filter(({ path }) => path.endsWith('/statistics')).map(({ query }) => query.toString());
  return { viewer, answers, wordbook, state, lists, asked };
}

test('a share that ends while it is looked at gives way to the own statistics, however it was opened', async () => {
  const { viewer, answers, state, asked } = statisticsPage({ target: 'shared:aaaa' });
  expect(state().requested).toBe('waiting');
  await viewer.loadSharingLists();
  expect(state()).toMatchObject({ requested: 'settled', selectedAccount: { displayName: 'Leo' } });
  await state().content.loadStatisticsForWindow();
  const shown = state().content;
  expect(shown.state.get().content?.window.days).toBe(30);

  answers['GET /api/v1/learning/statistics'] = unavailable;
  await shown.loadStatisticsForWindow();
  expect(shown.state.get().content).toBeNull();
  expect(state()).toMatchObject({ requested: 'settled', selectedAccount: null, shareUnavailable: true });
  expect(state().content.isShared).toBe(false);
  expect(asked()).toEqual(['shareId=aaaa&days=30', 'shareId=aaaa&days=30']);
});

test.each([
  ['the user', { target: 'self' }, 'settled'],
  ['an account that shares', { target: 'shared:aaaa' }, 'settled'],
  ['an account that shares no more', { target: 'shared:bbbb' }, 'failed'],
  ['an account for another user of this device', { target: 'self', viewer: '9' }, 'failed'],
  ['an account in another environment', { target: 'self', environment: 'production' }, 'failed'],
])('a link opens the statistics of %s', async (_, request, outcome) => {
  const { viewer, state } = statisticsPage(request);
  await viewer.loadSharingLists();
  expect(state().requested).toBe(outcome);
});

test('the own statistics need no answer about sharing, and lists that come late change nothing', async () => {
  const { viewer, answers, state, lists } = statisticsPage({ target: 'self' });
  answers['GET /api/v1/learning/statistics/sharing'] = () => new Response(null, { status: 500 });
  await viewer.loadSharingLists();
  expect(state().requested).toBe('settled');
  expect(lists()).toMatchObject({ failure: { status: 500 } });

  answers['GET /api/v1/learning/statistics/sharing'] = () => ({ viewing: [], viewers: [] });
  const late = viewer.loadSharingLists();
  answers['POST /api/v1/learning/statistics/sharing/accept'] = ({ body }) => {
    expect(body).toEqual({ code: 'AB2C3D' });
    return grandson;
  };
  viewer.selectStatisticsAccount(await viewer.acceptShareCode(' ab2 c3d\n'));
  await late;
  expect(lists()).toMatchObject({ content: { viewing: [{ shareId: 'aaaa' }] } });
  expect(state()).toMatchObject({ selectedAccount: { shareId: 'aaaa' } });
});

test('once the connection is back, one more try brings the figures and those who share theirs', async () => {
  const { viewer, answers, state, lists } = statisticsPage();
  const whole = { ...answers };
  const broken = () => new Response(null, { status: 500 });
  Object.assign(answers, Object.fromEntries(Object.keys(answers).map((question) => [question, broken])));
  await viewer.refreshStatisticsTab();
  Object.assign(answers, whole);
  viewer.tryAgain();
  await expect.poll(() => state().content.state.get().content?.window.days).toBe(30);
  await expect.poll(lists).toMatchObject({ failure: null, content: { viewing: [{ shareId: 'aaaa' }] } });
});

test('changes of the wordbook show once the service has taken them, and only among the own figures', async () => {
  const { viewer, wordbook, asked } = statisticsPage();
  const stop = viewer.watchWordbookStore();
  const [waiting, taken] = [{ ...emptyWordbook, queue: Array(3).fill({}) }, emptyWordbook];
  const reloads = async (...states: readonly Wordbook[]) => {
    const before = asked().length;
    for (const state of states) wordbook.set({ ...state });
    await setImmediate();
    return asked().length - before;
  };
  expect(await reloads(taken)).toBe(0);
  expect(await reloads(waiting, taken, taken)).toBe(1);
  expect(await reloads(waiting, { ...taken, notice: 'conflict' })).toBe(0);
  viewer.selectStatisticsAccount({ ...grandson, userId: '8' });
  expect(await reloads(waiting, taken)).toBe(0);
  stop();
});
