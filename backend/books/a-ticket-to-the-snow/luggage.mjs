import { box, color, darker, fade, inside, lighter, line, many, oval, shape, star } from '../../../scripts/books/kit.mjs';
import { soft } from './looks.mjs';

const leather = '#C98A4B';
const strap = '#8A4F2E';
const buckle = (x, y) => box(x - 13, y - 11, 26, 24, '#F2C25B', { corner: 5 }) + box(x - 6, y - 5, 12, 12, strap, { corner: 2 });

/** Grandma's suitcase, shut: 320 wide, 240 high, standing on 0,0. */
export const suitcase = ({ frosty = false } = {}) => [
  line('-44,-240 -38,-268 38,-268 44,-240', strap, 13),
  box(-160, -240, 320, 240, soft(leather), { corner: 24 }), line('-158,-176 0,-172 158,-176', darker(leather, 0.34), 5),
  box(-106, -243, 30, 246, soft(strap), { corner: 4 }), box(76, -243, 30, 246, soft(strap), { corner: 4 }), buckle(-91, -168), buckle(91, -168),
  [[-1, 0], [1, 0], [-1, 1], [1, 1]].map(([side, low]) => shape([[side * 162, low ? 3 : -243, true], [side * 116, low ? 3 : -243, true], [side * 126, low ? -38 : -202], [side * 162, low ? -46 : -194, true]], soft(strap))).join(''),
  oval(0, -92, 44, 44, soft(color.teal)) + oval(0, -92, 34, 34, '#FFF1DC') + star(0, -92, 26, color.coral),
  shape('100,-66! 150,-72! 152,-26! 104,-22!', soft(color.plum)) + many(5, (i) => line([[106 + i * 10, -71 - i], [107 + i * 10, -62 - i]], '#FFF1DC', 2.4)),
  frosty ? shape('-164,-240! 0,-252 164,-240! 166,-196 140,-214 118,-186 92,-212 64,-196 30,-214 -2,-190 -34,-212 -70,-192 -96,-214 -124,-188 -148,-210 -166,-192', '#F4FAFF', { opacity: 0.95 }) + many(7, (i) => shape([[-140 + i * 46, -204, true], [-128 + i * 46, -204, true], [-134 + i * 46, -172 + (i % 3) * 12, true]], '#DDF0FA')) : '',
].join('');

/** The same suitcase, open towards us: what it holds is drawn on 0,0, the middle of its bottom, between lid and front. */
export const openSuitcase = (content = '') => [
  shape('-170,-110! -186,-300 -168,-328 168,-328 186,-300 170,-110!', soft(leather)),
  inside(shape('-152,-110! -166,-290 -150,-306 150,-306 166,-290 152,-110!', '#000000'), box(-190, -320, 380, 230, '#F3DFC6'), many(9, (i) => line([[-180 + i * 45, -330], [-180 + i * 45, -90]], color.coral, 9, { opacity: 0.35 })), many(6, (i) => line([[-200, -314 + i * 45], [200, -314 + i * 45]], color.coral, 9, { opacity: 0.35 }))),
  shape('-164,-118! 164,-118! 150,-70! -150,-70!', darker(leather, 0.5)),
  content,
  shape('-172,-104! 0,-98 172,-104! 166,-14 152,0! -152,0! -166,-14', soft(leather)), line('-168,-92 0,-86 168,-92', lighter(leather, 0.35), 5),
  box(-106, -106, 30, 108, soft(strap), { corner: 4 }), box(76, -106, 30, 108, soft(strap), { corner: 4 }), buckle(-91, -70), buckle(91, -70),
  oval(6, -48, 32, 32, soft(color.teal)) + oval(6, -48, 24, 24, '#FFF1DC') + star(6, -48, 18, color.coral),
].join('');

/** A pancake seen from the side, 170 wide; its middle is 0,0. */
export const pancake = (x = 0, y = 0, wide = 170) => shape([[x - wide / 2, y], [x - wide * 0.36, y - 13], [x, y - 17], [x + wide * 0.38, y - 12], [x + wide / 2, y + 1], [x + wide * 0.36, y + 12], [x, y + 15], [x - wide * 0.38, y + 11]], fade('#FBD588', '#D99540'))
  + line([[x - wide * 0.42, y + 4], [x, y + 9], [x + wide * 0.42, y + 5]], '#B9742C', 3, { opacity: 0.45 }) + oval(x - wide * 0.06, y - 6, wide * 0.34, 6.5, '#E9AE58', 0, { opacity: 0.8 });
export const pancakes = (count, wide = 170) => many(count, (i, random) => pancake(random(-7, 7), -14 - i * 20, wide + random(-8, 8)), 6);
