import { expect, test } from 'vitest';
import { testCore } from '../foundation/test-core';
import { SealedFiles } from './sealed-files';
import { SupportDraftStore } from './support-draft-store';

test('what was begun before an update of the app is there after it, once', async () => {
  const { core, platform } = testCore({});
  const files = new SealedFiles(core);
  await files.write('support_chat_draft_v2', new TextEncoder().encode('My book'));
  const draft = new SupportDraftStore(core, files);
  await draft.readSupportDraft();
  await draft.readSupportDraft();
  expect(draft.text.get()).toBe('My book');
  expect(await platform.userFiles.names()).toEqual([]);
});
