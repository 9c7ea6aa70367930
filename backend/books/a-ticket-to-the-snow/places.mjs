import { at, box, color, darker, fade, footing, glow, inside, line, many, oval, paper, shape } from '../../../scripts/books/kit.mjs';
import { letters } from '../../../scripts/books/letters.mjs';
import { soft } from './looks.mjs';

/** The station clock; `minutes` past twelve. */
export const stationClock = (minutes = 0, snowy = false) => {
  const hand = (turn, long, thick) => line([[0, 0], [Math.sin(turn) * long, -Math.cos(turn) * long]], color.ink, thick);
  return footing(0, 0, 60) + paper(2, box(-7, -330, 14, 332, soft('#3A3450'), { corner: 4 }), box(-22, -14, 44, 18, soft('#3A3450'), { corner: 5 }))
    + paper(3, oval(0, -372, 62, 62, soft(color.teal)), oval(0, -372, 50, 50, '#FFF6E0'), many(12, (i) => { const [x, y] = [Math.sin(i * Math.PI / 6), -Math.cos(i * Math.PI / 6)]; return line([[x * 38, -372 + y * 38], [x * 44, -372 + y * 44]], color.ink, i % 3 ? 2.5 : 5); }), (snowy ? shape('-64,-392! -56,-432 0,-452 56,-432 64,-392! 40,-412 0,-420 -38,-412', '#FFFFFF') : ''), at(0, -372, hand((minutes * Math.PI) / 30, 34, 5) + hand((minutes * Math.PI) / 360, 22, 7) + oval(0, 0, 5, 5, color.coral)))
    + glow(0, -372, 130, '#FFE9B0', 0.6);
};

/** A station's name on two posts. */
export const sign = (words, { width = 420, tall = 120, post = 250, fill = color.teal } = {}) => footing(0, 0, width * 0.8) + paper(2, box(-width * 0.36, -post, 16, post, soft('#3A3450'), { corner: 4 }), box(width * 0.36 - 16, -post, 16, post, soft('#3A3450'), { corner: 4 }))
  + paper(3, box(-width / 2, -post - tall * 0.8, width, tall, '#FFF1DC', { corner: 18 }), box(-width / 2 + 8, -post - tall * 0.8 + 8, width - 16, tall - 16, soft(fill), { corner: 14 }), at(0, -post - tall * 0.3, letters(words, { tall: Math.min(tall * 0.46, (width - 60) / words.length * 1.12), fill: '#FFF6E6' })));

/** A window of the train, with the night outside; 0,0 is its upper left corner. */
export const nightWindow = (width, height, content = '') => paper(2, box(-16, -16, width + 32, height + 32, soft('#8A5636'), { corner: 40 }), inside(`<rect width="${width}" height="${height}" rx="30"/>`, `<rect width="${width}" height="${height}" fill="${fade('#222B5A', '#4E5E9C')}"/>`, content));

/** The inside of a carriage, down to the floor. */
export const woodPanel = (from = '#B5764A', to = '#8B5336', floor = 760) => [
  `<rect width="1280" height="960" fill="${fade(from, to)}"/>`, many(11, (i) => line([[i * 128, 0], [i * 128 + 3, floor]], darker(to, 0.2), 4, { opacity: 0.45 })), paper(1, box(-30, 470, 1340, 22, soft('#D99A58'), { corner: 4 })),
  paper(1, `<rect x="-40" y="${floor}" width="1360" height="260" fill="${fade('#7A3C3C', '#54292F')}"/>`),
].join('');
