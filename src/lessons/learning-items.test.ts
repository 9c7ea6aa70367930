/*
 * Checks the way from a book's raw JSON to learning items, and from there to recall examples and a
 * wordbook card. Most tests build JSON through parse or word, which run the real parser with a
 * real audio reader; only the report callback is a mock. Expected ids, offsets and addresses are
 * written out in full, so a change in naming or counting shows up here.
 */
import { expect, test, vi } from 'vitest';
import { readTexts } from '../l10n/texts';
import { distinctFormInStory, placeOfStoryForm } from './item-texts';
import { learningAudioReader, learningMediaContext } from './learning-audio';
import { parseLearningSections, type LearningItem } from './learning-items';
import { buildLearningWordbookWord } from './learning-wordbook-word';
import { recallExampleList } from './recall-examples';

/**
 * The key has a space and an ampersand so that encoding is visible in ids. The base address lets
 * recordings resolve without a signer.
 */
const book = { bookKey: 'panda & co', revisionId: 3, assetBaseUrl: 'https://media.test/panda' };
/**
 * Shared by all tests; parse clears it first, so a call count covers the latest parse only.
 */
const report = vi.fn<(error: unknown, context: string) => void>();

/**
 * Without a signer, paths resolve against the base address of the book.
 */
function parse(sections: object, sign: ((assetRef: string, fresh: boolean) => Promise<string>) | null = null) {
  report.mockClear();
  return parseLearningSections({ ...book, learning_sections: sections }, { readAudio: learningAudioReader(book, sign), report });
}

/**
 * The given fields are spread last, so a test can replace the id 'w1' or the word 'cat'.
 */
function word(fields: object): LearningItem {
  const [section] = parse({ vocabulary: { items: [{ learning_id: 'w1', word: 'cat', ...fields }] } });
  const [item] = section?.items ?? [];
  if (!item) throw new Error('No item');
  return item;
}

// Grammar stands first in the input but last in the result. 'dog' and 'oh no' have no learning_id
// and drop out, which leaves the phrases empty and removes that section; 'none' isn't an object
// and is skipped.
test('sections come in their own order, without items that have no name and without what is empty', () => {
  const sections = parse({
    grammar: { items: [{ learning_id: 7, title: 'Her things', form: 'her + noun' }] },
    vocabulary: { items: [{ learning_id: 'w1', word: ' cat ', meaning: '  ' }, { word: 'dog' }] },
    phrases: { items: [{ phrase: 'oh no' }] },
    sentence_patterns: 'none',
  });
  // The numeric id 7 is read as the text '7'.
  expect(sections.map(({ code, items }) => [code, items.map(({ id }) => id)])).toEqual([
    ['WORD', ['w1']],
    ['GRAMMAR', ['7']],
  ]);
  expect(sections[0]?.items[0]).toMatchObject({ headword: 'cat', meaning: null });
  expect(sections[1]?.items[0]).toMatchObject({ headword: 'Her things', form: 'her + noun' });
  // A section of the wrong shape is skipped, but a wrong entry within a list of items makes the
  // whole parse throw.
  expect(() => parse({ vocabulary: { items: ['cat'] } })).toThrow('expected an object');
});

test('recordings are named by their place in the book, as the service counts them', async () => {
  const item = word({
    learning_id: 'a:1',
    pronunciation_audio_path: 'cat.mp3',
    story_examples: [{ text_en: '' }, { text_en: 'A cat.', audio_path: 'https://other.test/a.mp3' }],
  });
  // The colon in 'a:1' is encoded in the id but stays as it is in contentId.
  expect(item.pronunciationAudio).toMatchObject({
    id: 'fennostrada:learning:panda%20%26%20co:3:word:a%3A1:pronunciation',
    tapEvent: { bookKey: 'panda & co', revisionId: 3, contentId: 'word:a:1:pronunciation', kind: 'WORD', entry: 'LEARNING' },
  });
  expect(await item.pronunciationAudio?.address(false)).toBe('https://media.test/panda/cat.mp3');
  // The first example has no text and is dropped, yet the second keeps position 1, because
  // positions are counted before the empty ones are removed.
  expect(item.storyExamples).toHaveLength(1);
  expect(item.storyExamples[0]?.audio?.tapEvent).toMatchObject({ contentId: 'word:a:1:story-example:1', kind: 'ORIGINAL' });
});

// The first path passes. Each of the other three, one climbing out of its folder, one starting
// with a slash and one a full address, makes the whole parse throw.
test('only recordings of the book itself are signed', () => {
  const sign = async (ref: string) => `https://media.test/${ref}?signed`;
  const items = (path: string) => ({ vocabulary: { items: [{ learning_id: 'w1', word: 'cat', example_audio_path: path }] } });
  expect(parse(items('assets/audio/cat.mp3'), sign)).toHaveLength(1);
  for (const path of ['assets/../secret.mp3', '/assets/cat.mp3', 'https://other.test/cat.mp3']) {
    expect(() => parse(items(path), sign)).toThrow('assetRef');
  }
  // The sign path contains the key 'panda'. Adding a permanent base address or changing the key to
  // 'fox' therefore contradicts it.
  const signed = { bookKey: 'panda', revisionId: 3, mediaSignPath: '/api/v1/fennostradas/panda/media/sign' };
  expect(learningMediaContext(signed)).toMatchObject({ bookKey: 'panda', revisionId: 3 });
  expect(() => learningMediaContext({ ...signed, assetBaseUrl: 'https://media.test' })).toThrow('不能同时包含');
  expect(() => learningMediaContext({ ...signed, bookKey: 'fox' })).toThrow('与当前绘本不一致');
});

/**
 * In the sentence below, 'ran' stands at 8 to 11 and again at 16 to 19; the end is exclusive.
 */
const ran = { readerWordId: 'r3', surfaceWord: 'ran', start: 8, end: 11 };
const sentence = 'The cat ran and ran.';

// Each case spoils one thing: 4 to 7 is 'cat', 99 lies past the 20 characters, the id is empty, or
// a second word starts at 9, inside 8 to 11.
test.each([
  ['a word that stands elsewhere', [{ ...ran, start: 4, end: 7 }]],
  ['a word beyond the end', [{ ...ran, end: 99 }]],
  ['a word without a name', [{ ...ran, readerWordId: '' }]],
  ['two words that overlap', [ran, { ...ran, start: 9 }]],
])('places of words with %s are dropped and reported; the sentence stays', (_, places) => {
  const item = word({ source_sentence_en: sentence, source_sentence_lookup_words: places });
  // The list is empty rather than null, so the sentence still counts as one of the story.
  expect(item.source).toMatchObject({ text: sentence, lookupWords: [] });
  expect(report).toHaveBeenCalledTimes(1);
});

test('a form of the story is found where the sentence emphasizes it, or not at all', async () => {
  const text = await readTexts('en', 'learning');
  // The first segment is 16 characters long, so the emphasized 'ran' covers 16 to 19, just where
  // the second place lies.
  const segments = [
    { text: 'The cat ran and ', highlighted: false },
    { text: 'ran', highlighted: true },
    { text: '.', highlighted: false },
  ];
  const second = { ...ran, readerWordId: 'r5', start: 16, end: 19 };
  const places = { source_sentence_en: sentence, source_sentence_lookup_words: [ran, second] };
  // Two places match and no emphasis chooses between them, so the answer is null instead of the
  // first one.
  expect(placeOfStoryForm(word(places), 'Ran')).toBeNull();
  expect(placeOfStoryForm(word({ ...places, source_sentence_en_segments: segments }), 'Ran')?.payload).toBe('r5');
  // Case and outer spaces don't make a form distinct: ' CAT' equals the headword 'cat'.
  expect(distinctFormInStory(word({ form_in_story: ' CAT' }), text)).toBeNull();
  expect(distinctFormInStory(word({ form_in_story: 'cats' }), text)).toBe('cats');
});

// The first two texts differ in spacing and the final full stop only, so they share one key. The
// story's own sentence comes later but ranks higher and replaces the example; the third has no
// recording and is left out.
test('each sentence is listened to once, as the story has it', () => {
  const example = { example_en: 'The  cat ran and ran', example: '猫跑啊跑', example_audio_path: 'b.mp3' };
  const story = { source_sentence_en: sentence, source_translation: '猫跑啊跑。', source_sentence_audio_path: 'a.mp3' };
  const silent = { source_sentence_en: 'A dog.', source_translation: '一只狗。' };
  const examples = recallExampleList([word(example), word({ ...story, learning_id: 'w2' }), word(silent)]);
  expect(examples.map(({ item, kind }) => [item.id, kind])).toEqual([['w2', 'storyOriginal']]);
});

test('the card of a word that was just kept can be heard when its recordings lie open', async () => {
  const heard = {
    pronunciation_audio_path: 'cat.mp3',
    source_sentence_en: sentence,
    source_sentence_audio_path: 'assets/ran.mp3',
  };
  // The key of this map must be the item's id, or no card is built.
  const state = { bookKey: 'panda', revisionId: 3, wordKeys: new Map([['w1', 'cat']]) };
  const card = buildLearningWordbookWord(word(heard), state, 'Panda', 'zh-Hans', await readTexts('en', 'learning'));
  expect(card?.pronunciationAudioUrl).toBe('https://media.test/panda/cat.mp3');
  expect(card?.sources[0]?.sentence.audioUrl).toBe('https://media.test/panda/assets/ran.mp3');
  // The item has no example recording, so its address is null while the sentence around it is
  // still kept.
  expect(card?.sources[0]?.example.audioUrl).toBeNull();
});
