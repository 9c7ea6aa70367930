import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { Store } from '../base/store';
import { configureLogger } from '../foundation/logger';
import { testCore } from '../foundation/test-core';
import type { LifecycleState } from '../platform/lifecycle';
import type { SupportUnreadSnapshot } from '../support-chat/unread-state';
import { watchUnreadBanner } from '../support-chat/watch-unread-banner';
import { AppUpdateService } from './app-update-service';
import { ForegroundPromptCoordinator, type ScreenState } from './foreground-prompt-coordinator';
import type { PromptMoment } from './prompt-gate';
import { PromptOrchestrator } from './prompt-orchestrator';
import { readReleaseInfo } from './release';

const minute = 60_000;

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-05-01T10:00:00Z') }));
afterEach(() => void vi.useRealTimers());

interface Setting {
  readonly release?: Readonly<Record<string, string>>;
  readonly unread?: boolean;
  readonly screen?: Partial<ScreenState> | null;
  readonly userId?: string | null;
  readonly off?: 'supportEntry' | 'enabled';
}

/** The app of a guardian for whom there may be a newer version and an answer of support. */
async function open({ release = { latestVersion: '99.0' }, unread = true, screen = {}, userId = '7', off }: Setting = {}) {
  const settings = { release };
  const {
    core: usual,
    platform,
    switches,
    leave,
  } = testCore({
    'GET /api/config/client': () => ({ configs: { 'client.update.web': { value: settings.release } } }),
  });
  const core = { ...usual, userId };
  switches.supportEntry = true;
  if (off) switches[off] = false;
  await core.config.refreshRemoteConfig();
  const waiting = new Store<SupportUnreadSnapshot | null>(null);
  const write = (time: number) =>
    waiting.set({ conversationId: '1', unreadCount: 1, lastStaffMessageTime: time } as SupportUnreadSnapshot);
  if (unread) write(Date.now());
  const support = {
    isSupportEntryEnabled: () => core.flags().supportEntry,
    refreshUnread: async () => waiting.get(),
    isCurrentUnread: (snapshot: SupportUnreadSnapshot) => snapshot === waiting.get(),
  };
  const updates = new AppUpdateService(core, async () => true);
  const prompts = new ForegroundPromptCoordinator({ core, updates, support });
  const usualScreen = { location: '/', dialogOpen: false, writing: false };
  const see = (state: Partial<ScreenState>) => prompts.screen.set({ ...usualScreen, ...prompts.screen.get(), ...state });
  if (screen) see(screen);

  const seen: string[] = [];
  prompts.support.banner.subscribe(() => {
    const conditions = prompts.support.banner.get();
    if (conditions) watchUnreadBanner({ ...conditions, onShown: () => (seen.push('support'), conditions.onShown()) });
  });
  updates.shown.subscribe(() => {
    const shown = updates.shown.get();
    if (shown) seen.push(shown.decision.forced ? 'required update' : 'update');
  });
  const { lifecycle } = platform as { readonly lifecycle: Store<LifecycleState> };
  const pass = (time: number) => vi.advanceTimersByTimeAsync(time);
  return {
    prompts,
    updates,
    see,
    write,
    read: () => waiting.set(null),
    leave,
    pass,
    settings,
    config: core.config,
    lifecycle,
    /** Puts the app away and takes it up again. */
    async comeBack(away: number) {
      lifecycle.set('paused');
      await pass(away);
      lifecycle.set('resumed');
    },
    /** What came up since the last look. */
    seen: () => seen.splice(0).join(', '),
  };
}

describe('a user who comes back after five minutes sees', () => {
  const hindrances: Readonly<Record<string, Setting>> = {
    'nothing else': {},
    'a dialog': { screen: { dialogOpen: true } },
    typing: { screen: { writing: true } },
    'signed out': { userId: null },
    'support off': { off: 'supportEntry' },
    'app off': { off: 'enabled' },
    'gone again': {},
  };
  const optional = { latestVersion: '99.0' };
  const required = { latestVersion: '99.0', minVersion: '98.0' };
  // S: support has answered. U: an update is offered. R: an update is required.
  const moments = `
    location                | nothing else | a dialog | typing | signed out | support off | app off | gone again
    /                       | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /?level=2               | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /me                     | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /wordbook               | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /dictionary             | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /statistics             | S  R         | -  R     | -  R   | U  R       | U  R        | -  R    | -  -
    /learn/the-red-kite     | -  R         | -  R     | -  R   | -  R       | -  R        | -  R    | -  -
    /me/notifications       | -  R         | -  R     | -  R   | -  R       | -  R        | -  R    | -  -
    /support/chat           | -  R         | -  R     | -  R   | -  R       | -  R        | -  R    | -  -
    /login                  | -  R         | -  R     | -  R   | -  R       | -  R        | -  R    | -  -
    /login/wechat/callback  | -  -         | -  -     | -  -   | -  -       | -  -        | -  -    | -  -
    nowhere yet             | -  -         | -  -     | -  -   | -  -       | -  -        | -  -    | -  -`;
  const [head = [], ...rows] = moments
    .trim()
    .split('\n')
    .map((line) => line.split('|').map((cell) => cell.trim()));
  const letters: Readonly<Record<string, string>> = { support: 'S', update: 'U', 'required update': 'R', '': '-' };

  test.each(rows.map((cells) => ({ location: cells[0] ?? '', expected: cells.slice(1) })))(
    'at $location what fits the moment',
    async ({ location, expected }) => {
      const cells: string[] = [];
      for (const name of head.slice(1)) {
        const told: string[] = [];
        for (const release of [optional, required]) {
          const { screen, ...setting } = hindrances[name] ?? {};
          const place = location === 'nowhere yet' ? null : { ...screen, location };
          const app = await open({ ...setting, release, screen: place });
          app.lifecycle.set('paused');
          app.prompts.start();
          await app.comeBack(5 * minute);
          if (name === 'gone again') app.lifecycle.set('hidden');
          await app.pass(20_000);
          told.push(letters[app.seen()] ?? '?');
          app.leave();
        }
        cells.push(told.join('  '));
      }
      expect(cells).toEqual(expected);
    },
  );
});

test('an answer of support that came at a bad moment is told at the next good one, and not again for half an hour', async () => {
  const app = await open({ release: {}, screen: { location: '/learn/the-red-kite' } });
  app.prompts.start();
  await app.pass(5 * minute);
  expect(app.seen()).toBe('');
  app.see({ location: '/' });
  await app.pass(1000);
  expect(app.seen()).toBe('support');
  await app.comeBack(20 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('');
  app.write(Date.now());
  await app.comeBack(minute);
  await app.pass(minute);
  expect(app.seen()).toBe('support');
  await app.comeBack(31 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('support');
});

test('a new version is offered once in two days, and only to a user who was away for a while', async () => {
  const app = await open({ unread: false });
  app.prompts.start();
  await app.comeBack(2 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('');
  await app.comeBack(3 * minute);
  await app.pass(1000);
  expect(app.seen()).toBe('update');
  await app.updates.shown.get()?.answer('later');
  await app.comeBack(47 * 60 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('');
  await app.comeBack(2 * 60 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('update');
});

test('one thing comes at a time: after something was shown, nothing else comes up for a minute', async () => {
  const app = await open({ release: { minVersion: '98.0' } });
  app.prompts.start();
  await app.pass(minute);
  expect(app.seen()).toBe('required update');
  await app.comeBack(5 * minute);
  await app.pass(minute);
  expect(app.seen()).toBe('');
  app.settings.release = {};
  await app.config.refreshRemoteConfig();
  await app.updates.shown.get()?.answer('dismiss');
  await app.comeBack(20_000);
  await app.pass(minute);
  expect(app.seen()).toBe('');
  await app.comeBack(minute);
  await app.pass(minute);
  expect(app.seen()).toBe('support');
});

test('a device that has slept between two things tells the second at once', async () => {
  const app = await open({ release: { latestVersion: '99.0' }, unread: false });
  app.prompts.start();
  await app.pass(minute);
  await app.comeBack(5 * minute);
  await app.pass(3_000);
  await app.updates.shown.get()?.answer('dismiss');
  expect(app.seen()).toBe('update');
  await app.pass(1_000);
  app.lifecycle.set('paused');
  // The night passes on the clock alone.
  vi.setSystemTime(Date.now() + 8 * 60 * minute);
  app.write(Date.now());
  app.lifecycle.set('resumed');
  await app.pass(10_000);
  expect(app.seen()).toBe('support');
});

test('a required update comes after an offer that the guardian asked for, and stays until the page is reloaded', async () => {
  const app = await open({ unread: false });
  app.prompts.start();
  const { decision, shown } = app.updates;
  if (decision) void app.updates.performUpdateAction(decision);
  await app.pass(1000);
  app.settings.release = { minVersion: '98.0', storeWebUrl: 'https://example.com/' };
  await app.config.refreshRemoteConfig();
  await app.comeBack(minute);
  await app.pass(minute);
  expect(app.seen()).toBe('update');
  await shown.get()?.answer('later');
  await app.pass(1000);
  expect(app.seen()).toBe('required update');
  await shown.get()?.answer('download');
  expect(shown.get()).not.toBeNull();
});

test.each([
  ['it was read elsewhere', (app: Awaited<ReturnType<typeof open>>) => app.read()],
  ['its user has left', (app: Awaited<ReturnType<typeof open>>) => app.leave()],
])('what waited for a good moment never shows when %s', async (_, happen) => {
  const app = await open({ release: {}, screen: { writing: true } });
  app.prompts.start();
  await app.pass(2000);
  happen(app);
  app.see({ writing: false });
  await app.pass(100);
  expect(app.seen()).toBe('');
});

test('two things that come up by themselves can not share a name', async () => {
  const { support } = (await open()).prompts;
  const providers = [support, support];
  const parts = { providers, moment: new Store({} as PromptMoment), session: new AbortController().signal };
  expect(() => new PromptOrchestrator(parts)).toThrow('duplicate providerId');
});

test('the log tells step by step why something came up, or why not', async () => {
  const lines: string[] = [];
  vi.spyOn(console, 'info').mockImplementation((line: string) => void lines.push(line));
  const app = await open({ release: {}, screen: { writing: true } });
  configureLogger('info');
  app.prompts.start();
  await app.pass(20_000);
  configureLogger('off');
  vi.restoreAllMocks();
  const cycle = '{appId: fennostrada, cycleId: 1, triggerIds: app.session.changed';
  expect(lines.map((line) => line.replace('[ForegroundPrompt] [INFO] ', '').replace(cycle, '{…'))).toEqual([
    'prompt_cycle_started {…, providerIds: app.update.force,support_chat.unread}',
    'prompt_provider_evaluated {…, providerId: support_chat.unread, result: candidate, durationMs: 0}',
    'prompt_provider_evaluated {…, providerId: app.update.force, result: none, durationMs: 0}',
    expect.stringContaining('prompt_candidate_selected {…, providerId: support_chat.unread, candidateKey: support:fennostrada:'),
    'prompt_waiting_for_host {…, providerId: support_chat.unread, reason: routeNotSafe}',
    'prompt_cycle_finished {…, status: routeTimeout, triggersConsumed: true}',
  ]);
});

test.each([
  ['iOS', true, ['https://store.test/apple']],
  ['Android', true, []],
  ['Android', false, ['https://store.test/page']],
])('an update on %s opens its store, or else its page on the web', async (operatingSystem, hasMarket, opened) => {
  const market = { canOpenMarket: () => hasMarket, openMarket: () => hasMarket };
  const { core, platform } = testCore({}, { operatingSystem, host: { app_update: market } });
  const updates = new AppUpdateService(core, async () => true);
  const links = { marketUrl: 'market://app', appStoreUrl: 'https://store.test/apple', storeWebUrl: 'https://store.test/page' };
  const release = readReleaseInfo({ readRemoteConfigObject: () => links }, operatingSystem);
  if (!release) throw new Error('No release');
  void updates.performUpdateAction({ release, forced: false, target: '2.0' });
  await vi.advanceTimersByTimeAsync(0);
  expect(updates.shown.get()).toMatchObject({ canUpdate: hasMarket });
  expect(await updates.shown.get()?.answer('update')).toBeNull();
  expect(platform.opened).toEqual(opened);
});
