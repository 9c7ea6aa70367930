import { at, box, color, darker, fade, glow, inside, line, many, oval, shape } from '../../../scripts/books/kit.mjs';
import { soft } from './people.mjs';

const brass = fade('#FBD98A', '#D99A36');
const cloth = (x, y, width, height, hex) => inside(`<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="10"/>`, `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${hex}"/>`, many(Math.ceil(height / 9), (i) => line([[x - 4, y + 5 + i * 9], [x + width + 4, y + 5 + i * 9]], darker(hex, 0.22), 2.4)));
const dial = (x, y, width, lit, needle = 0.4) => box(x, y, width, 26, lit ? fade('#FFF3C4', '#FFD36E') : '#CBBFA6', { corner: 6 }) + many(Math.floor(width / 12), (i) => line([[x + 8 + i * 12, y + 5], [x + 8 + i * 12, y + (i % 4 ? 10 : 14)]], '#5A463E', 2)) + line([[x + width * needle, y + 3], [x + width * needle, y + 24]], color.coral, 4);
const knob = (x, y, r) => oval(x, y, r, r, brass) + line([[x, y - r * 0.2], [x, y - r * 0.75]], '#8A5A2E', 3);

/** The green radio from the sea, 260 wide, on 0,0. Its knobs and its cloth make a face, if you look twice. */
export const greenRadio = ({ lit = true, needle = 0.4 } = {}) => [
  line('84,-168 112,-240 104,-262 124,-306', '#8FA3B8', 6), oval(124, -308, 7, 7, color.coral),
  shape('-44,-184 -44,-214 44,-214 44,-184', 'none', { stroke: '#8A5A2E', 'stroke-width': 10 }),
  shape('-130,-4! -132,-110 -112,-160 -60,-184 60,-184 112,-160 132,-110 130,-4! 0,2', soft('#4E9A6B')), line('-118,-104 -98,-148 -54,-170 20,-174', '#A9DDB4', 6, { opacity: 0.6 }),
  dial(-74, -158, 148, lit, needle), knob(-66, -104, 21), knob(66, -104, 21),
  shape('-62,-72! 62,-72! 56,-36 0,-18 -56,-36', '#EAD9B8'), inside(shape('-62,-72! 62,-72! 56,-36 0,-18 -56,-36', '#000000'), many(8, (i) => line([[-70, -68 + i * 8], [70, -68 + i * 8]], '#B99F74', 2.6))),
  box(-116, -6, 34, 12, '#5A463E', { corner: 4 }), box(82, -6, 34, 12, '#5A463E', { corner: 4 }), shape('92,-40 108,-46 112,-30 98,-24', '#EAD9B8', { opacity: 0.7 }) + shape('-118,-62 -104,-66 -106,-50', '#EAD9B8', { opacity: 0.6 }),
  lit ? glow(0, -146, 130, '#FFE39A', 0.75) : '',
].join('');

/** One of the many other radios, about 150 wide: `kind` 0 to 5. */
export const radio = (kind = 0, { lit = false } = {}) => {
  const hex = [color.coral, color.honey, color.sea, color.plum, '#C98A4B', color.teal][kind];
  const light = lit ? glow(0, -70, 100, '#FFE39A', 0.6) : '';
  if (kind === 0) return line('44,-96 72,-168', '#8FA3B8', 4) + box(-76, -100, 152, 100, soft(hex), { corner: 18 }) + cloth(-60, -84, 70, 68, '#F4E7CF') + dial(20, -82, 46, lit) + knob(43, -32, 14) + light;
  if (kind === 1) return shape('-56,0! -58,-80 -40,-122 0,-138 40,-122 58,-80 56,0!', soft(hex)) + inside('<circle cx="0" cy="-88" r="32"/>', cloth(-40, -130, 80, 80, '#F4E7CF')) + dial(-34, -48, 68, lit) + knob(-20, -12, 8) + knob(20, -12, 8) + light;
  if (kind === 2) return line('-60,-70 -86,-140', '#8FA3B8', 4) + box(-88, -72, 176, 72, soft(hex), { corner: 14 }) + cloth(-76, -60, 58, 48, '#F4E7CF') + cloth(18, -60, 58, 48, '#F4E7CF') + knob(0, -46, 12) + knob(0, -18, 9) + light;
  if (kind === 3) return line('-26,-112 0,-140 26,-112', '#8A5A2E', 7) + box(-62, -116, 124, 116, soft(hex), { corner: 10 }) + dial(-48, -104, 96, lit) + cloth(-48, -66, 96, 40, '#E9A98B') + knob(-32, -12, 9) + knob(32, -12, 9) + light;
  if (kind === 4) return box(-96, -90, 192, 90, soft(hex), { corner: 8 }) + cloth(-84, -78, 88, 64, '#F4E7CF') + dial(16, -76, 66, lit) + knob(32, -28, 13) + knob(66, -28, 13) + light;
  return line('30,-128 34,-186', '#8FA3B8', 5) + box(-44, -130, 88, 130, soft(hex), { corner: 16 }) + cloth(-30, -116, 60, 52, '#F4E7CF') + dial(-30, -54, 60, lit) + knob(0, -14, 9) + light;
};

/** Sound that leaves a radio: arcs to the right of 0,0. */
export const waves = (count = 3, hex = color.coral, turn = 0) => at(0, 0, many(count, (i) => line([[20 + i * 20, -22 - i * 13], [34 + i * 25, 0], [20 + i * 20, 22 + i * 13]], hex, 7, { opacity: 0.9 - i * 0.2 })), { turn });
export const microphone = () => line('0,-6 0,-84', '#5A463E', 8) + box(-34, -12, 68, 14, soft('#5A463E'), { corner: 6 }) + oval(0, -112, 28, 34, brass) + inside('<ellipse cx="0" cy="-112" rx="22" ry="28"/>', `<rect x="-30" y="-150" width="60" height="80" fill="#5A463E"/>`, many(8, (i) => line([[-30, -142 + i * 9], [30, -142 + i * 9]], '#D9C7A2', 2.6)), many(6, (i) => line([[-25 + i * 10, -150], [-25 + i * 10, -76]], '#D9C7A2', 2.6)));
