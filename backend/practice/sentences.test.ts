import { expect, test } from 'vitest';
import { sentencesOf } from './sentences';

test('quoted speech is a sentence apart from the words that name its speaker, in every language', () => {
  const texts = [
    ['“I like snow,” said Ned. “It tickles!”', '“I like snow.”', 'said Ned.', '“It tickles!”'],
    ['“我喜欢雪，”内德说，“它痒痒的！”', '“我喜欢雪。”', '内德说。', '“它痒痒的！”'],
    [
      '「ゆきが すき」と ネッドは いいました。「くすぐったい！」',
      '「ゆきが すき」',
      'と ネッドは いいました。',
      '「くすぐったい！」',
    ],
  ];
  for (const [text = '', ...sentences] of texts) expect(sentencesOf(text)).toEqual(sentences);
});
