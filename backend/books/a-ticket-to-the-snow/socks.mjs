import { color, darker, fade, inside, lighter, line, many, oval, shape } from '../../../scripts/books/paper.mjs';
import { limb } from '../../../scripts/books/limb.mjs';
import { eyes, lips } from './looks.mjs';

const patterns = {
  stripes: (hex) => many(14, (i) => line([[-40, -132 + i * 11], [0, -127 + i * 11], [62, -134 + i * 12]], hex, 5.4)),
  dots: (hex) => many(20, (i) => oval(-22 + (i % 4) * 18 + (Math.floor(i / 4) % 2) * 9, -118 + Math.floor(i / 4) * 26, 4.6, 4.6, hex)),
  zigzag: (hex) => many(4, (i) => line(many(9, (k) => `${-36 + k * 12},${-104 + i * 30 + (k % 2) * 10}! `).trim(), hex, 4)),
  patch: (hex) => shape('8,-34 36,-36 38,-12 10,-10', hex) + line('12,-32 16,-36 20,-30 26,-35 32,-30', '#FFF6E6', 2),
  plain: () => '',
};

/** A lonely sock that stands on its heel and looks to the right, 130 high and `tall` times as long. */
function sock({ hex = color.teal, second = '#FFF6E6', pattern = 'stripes', mood = 'calm', mouth = mood, look = [0.5, 0], tall = 1, back = false } = {}) {
  const top = -124 * tall;
  const outline = [[-22, top + 6, true], [20, top + 2, true], [21, -62], [27, -36], [58, -26], [62, -4], [34, 3], [-4, 3], [-24, -8], [-25, -48]];
  return shape(outline, fade(lighter(hex, 0.12), darker(hex, 0.14))) + inside(shape(outline, '#000000'), patterns[pattern](second), oval(-14, -3, 17, 17, darker(second, 0.08)), oval(58, -10, 15, 18, darker(second, 0.08)))
    + limb([[-25, top + 5], [0, top + 9], [23, top + 2]], [15, 16, 15], fade(lighter(second, 0.2), darker(second, 0.08)))
    + (back ? '' : eyes([-7, top + 40], [12, top + 39], 5.6, mood, look) + lips(3, top + 53, 5, mouth));
}
/** The partner of the one that Ned wears. */
export const twin = (more = {}) => sock({ hex: '#FFF6E6', second: color.coral, ...more });

const wardrobe = [
  { hex: color.moss, pattern: 'plain', tall: 1.4 }, { hex: color.honey, second: color.plum, pattern: 'zigzag' }, { hex: color.sea, pattern: 'dots' }, { hex: color.plum, second: color.rose, pattern: 'patch', tall: 1.1 },
  { hex: color.rose, second: '#FFF6E6', pattern: 'stripes', tall: 0.9 }, { hex: color.teal, second: color.honey, pattern: 'dots', tall: 1.2 }, { hex: '#E9DCC5', second: color.sea, pattern: 'stripes' }, { hex: color.coral, second: '#FFF6E6', pattern: 'zigzag', tall: 0.85 },
];
/** One of the socks from the platform; equal numbers give the same one. */
export const anySock = (i, more = {}) => sock({ ...wardrobe[i % wardrobe.length], ...more });
