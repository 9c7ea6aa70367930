import { at, chance, line } from './paper.mjs';

/* Capitals as a child cuts them: strokes on a grid 4 wide and 6 high; `!` marks sharp corners. */
const strokes = {
  A: ['0,6 2,0! 4,6', '0.8,4 3.2,4'], B: ['0,0 0,6', '0,0! 3,0.4 3,2.6 0,3!', '0,3! 3.8,3.3 3.6,5.8 0,6!'], C: ['3.8,1 2,0 0.2,1.5 0.2,4.5 2,6 3.8,5'], D: ['0,0 0,6', '0,0! 3.4,0.8 3.8,3 3.2,5.4 0,6!'],
  E: ['3.6,0 0,0! 0,6! 3.6,6', '0,3 2.8,3'], F: ['3.6,0 0,0! 0,6', '0,3 2.8,3'], G: ['3.8,1 2,0 0.2,1.5 0.2,4.5 2,6 3.8,5! 3.8,3.4! 2.4,3.4'], H: ['0,0 0,6', '4,0 4,6', '0,3 4,3'], I: ['2,0 2,6'], J: ['3.4,0 3.4,4.6 1.8,6 0.2,4.8'],
  K: ['0,0 0,6', '3.8,0 0,3.4! 4,6'], L: ['0,0 0,6! 3.6,6'], M: ['0,6 0.3,0! 2.2,4! 4.2,0! 4.5,6'], N: ['0,6 0,0! 4,6! 4,0'], O: ['2,0 0,1.6 0,4.4 2,6 4,4.4 4,1.6 2,0'], P: ['0,6 0,0! 3.6,0.4 3.6,3 0,3.4!'],
  Q: ['2,0 0,1.6 0,4.4 2,6 4,4.4 4,1.6 2,0', '2.6,4.4 4.2,6.4'], R: ['0,6 0,0! 3.6,0.4 3.6,2.8 0,3.2!', '1.6,3.2 4,6'], S: ['3.6,0.9 2,0 0.3,1 0.8,2.6 3.2,3.4 3.8,5 2,6 0.2,5.1'], T: ['0,0 4,0', '2,0 2,6'],
  U: ['0,0 0,4.2 2,6 4,4.2 4,0'], V: ['0,0 2,6! 4,0'], W: ['0,0 1.1,6! 2.4,1.8! 3.7,6! 4.8,0'], X: ['0,0 4,6', '4,0 0,6'], Y: ['0,0 2,3! 4,0', '2,3 2,6'], Z: ['0,0 3.8,0! 0,6! 4,6'],
  1: ['0.8,1.2 2.2,0! 2.2,6'], 2: ['0.3,1.4 2,0 3.6,1.4 2.6,3.4 0.2,6! 3.9,6'], '?': ['0.4,1.4 2,0 3.7,1.4 2.9,2.9 2,3.6 2,4.3', '2,5.9 2,6'], '!': ['2,0 2,4', '2,5.9 2,6'],
};
const width = { I: 2.4, M: 4.7, W: 5, '!': 2.4, ' ': 2.4 };

/** Words on a sign, `tall` high, with their middle at 0,0. Only what a reader may find, never what the story needs. */
export function letters(words, { tall = 40, fill = '#18213A', thick = tall * 0.17, seed = 3 } = {}) {
  const random = chance(seed);
  const unit = tall / 6;
  const signs = [...words.toUpperCase()];
  const long = signs.reduce((sum, sign) => sum + (width[sign] ?? 4) + 1.5, -1.5);
  let x = -long / 2;
  return signs.map((sign) => {
    const place = x + (sign === 'I' || sign === '!' ? -0.8 : 0);
    x += (width[sign] ?? 4) + 1.5;
    return at(place * unit, -tall / 2 + random(-0.04, 0.04) * tall, (strokes[sign] ?? []).map((stroke) => line(stroke.replace(/[\d.]+/g, (number) => `${(Number(number) * unit).toFixed(1)}`), fill, thick)).join(''), { turn: random(-4, 4) });
  }).join('');
}
