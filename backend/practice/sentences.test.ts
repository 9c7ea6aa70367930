import { expect, test } from 'vitest';
import { piecesOf, sentencesOf } from './sentences';

test('a full stop after “Mrs.” ends no sentence, and quoted speech is one apart from the words that name its speaker, in every language', () => {
  const texts = [
    ['“I like snow,” said Ned. “It tickles!”', '“I like snow.”', 'said Ned.', '“It tickles!”'],
    ["Look, it's Mrs. Hen! Hello!", "Look, it's Mrs. Hen!", 'Hello!'],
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

test.each([
  ['But the bus is very, very slow.', ['But', 'the bus', 'is very,', 'very', 'slow.']],
  // Only the full stop would be known, so that six orders are left.
  ['“Who ate my banana?”', ['who', 'ate', 'my', 'banana?']],
  ['Mia ate my banana.', undefined],
  ['I like hats.', undefined],
  ['We ate on Friday, on Saturday, on Sunday.', undefined],
])('“%s” is put in order from pieces that leave something to find out, and have one right order', (sentence, pieces) => {
  const written = (words: string) => (words === 'Mia' ? words : words.toLowerCase());
  expect(piecesOf(sentence, written)).toEqual(pieces);
});
