import { expect, test } from 'vitest';
import { BookContentService } from '../books/book-content-service';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { MediaSigner } from '../books/media-signer';
import { capabilities } from '../books/test-capabilities';
import type { ScriptedAnswer } from '../foundation/scripted-service';
import { testCore } from '../foundation/test-core';
import { memoryPlatform } from '../platform/memory-platform';
import { WordbookStore } from '../words/wordbook-store';
import { BookStudy } from './book-study';

const signPath = '/api/v1/fennostradas/panda/media/sign';

/** A service with one book, whose edition the tests change. */
async function setUp() {
  const service = { revisionId: 3, wordbookRevision: 3, signs: true, failing: '' };
  const answers: Readonly<Record<string, ScriptedAnswer>> = {
    '/api/v2/fennostradas/capabilities': () => capabilities,
    '/api/v2/fennostradas/panda/learning': ({ query }) => ({
      projectionVersion: 2,
      bookKey: 'panda',
      revisionId: service.revisionId,
      revisionNumber: service.revisionId,
      contentSha256: String(service.revisionId).repeat(64),
      requestedContentLocale: query.get('contentLocale'),
      resolvedContentLocale: query.get('contentLocale'),
      availableContentLocales: ['zh-Hans', 'en'],
      content: {
        title: 'Panda',
        mediaSignPath: signPath,
        learning_sections: {
          vocabulary: { items: [{ learning_id: 'w1', word: 'noodle', pronunciation_audio_path: 'assets/audio/noodle.mp3' }] },
        },
      },
    }),
    '/api/v1/learning/books/panda/wordbook-state': () => ({ bookKey: 'panda', revisionId: service.wordbookRevision, words: [] }),
    [signPath]: () => Response.json({ errorCode: 'PUBLICATION_REVISION_CHANGED' }, { status: 409 }),
  };
  const { core, requests } = testCore({
    '*': (request) => {
      if (service.failing && request.path.endsWith(service.failing)) throw new Error('offline');
      return answers[request.path]?.(request);
    },
  });
  const preference = new ContentLocalePreference(memoryPlatform().loadPreferences, () => 'zh');
  await preference.loadTeachingLanguage();
  const { api, reachable } = core;
  const study = new BookStudy(
    {
      content: new BookContentService(core, preference),
      signer: new MediaSigner({ api, production: false, mediaOrigin: '', reachable, editions: preference.editions }),
      wordbook: new WordbookStore(core),
      report: () => undefined,
      readMore: () => null,
    },
    'panda',
  );
  const asked = (path: string) => requests.filter((request) => request.path.endsWith(path)).length;
  const word = () => study.content.state.get().content?.learningSections[0]?.items[0]?.pronunciationAudio;
  return { service, study, preference, asked, word };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test('a book is fetched when a child begins to study it, and again in another language', async () => {
  const { study, preference, asked } = await setUp();
  const leave = study.content.follow();
  await preference.selectTeachingLanguage('en');
  expect(asked('/learning')).toBe(0);
  study.open();
  study.open();
  await settled();
  expect(study.content.state.get()).toMatchObject({ content: { title: 'Panda' }, failure: null });
  await preference.selectTeachingLanguage('zh-Hans');
  await settled();
  expect(study.content.state.get().content).not.toBeNull();
  expect([asked('/learning'), asked('/wordbook-state')]).toEqual([2, 1]);
  leave();
  await preference.selectTeachingLanguage('en');
  expect(asked('/learning')).toBe(2);
  study.content.follow();
  await settled();
  expect(asked('/learning')).toBe(3);
});

test('study material and wordbook must speak of the same edition', async () => {
  const { study, service, asked } = await setUp();
  service.wordbookRevision = 2;
  await study.content.load();
  expect(study.content.state.get()).toMatchObject({
    content: null,
    failure: { message: 'Learning and wordbook revision mismatch' },
  });
  service.wordbookRevision = 3;
  service.failing = '/wordbook-state';
  await study.content.load();
  expect(study.content.state.get().content).toBeNull();
  service.failing = '';
  await study.content.load();
  expect(study.content.state.get().content).not.toBeNull();
  expect(asked('/learning')).toBe(3);
});

test('taps that find the edition outdated load the new one once; a service that goes on refusing it is not asked for ever', async () => {
  const { study, service, asked, word } = await setUp();
  study.content.follow();
  await study.content.load();
  const old = word();
  service.revisionId = 4;
  service.wordbookRevision = 4;
  await Promise.allSettled([old?.address(false), old?.address(true), old?.address(false)]);
  await settled();
  expect(word()?.id).toContain(':4:');
  expect(asked('/learning')).toBe(2);
  await expect(word()?.address(false)).rejects.toThrow('绘本内容版本已更新');
  await settled();
  expect(asked('/learning')).toBe(2);
  expect(study.content.state.get()).toMatchObject({ content: { title: 'Panda' }, failure: null });
});
