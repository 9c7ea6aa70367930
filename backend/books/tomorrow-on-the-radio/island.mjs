import { at, box, color, darker, fade, footing, glow, lighter, line, many, oval, paper, shape } from '../../../scripts/books/kit.mjs';
import { limb } from '../../../scripts/books/limb.mjs';
import { soft } from './people.mjs';

/** The sea from `y` down, with light on its waves. */
export function sea(y, top, bottom, { shine = '#FFFFFF', height = 960, width = 1280, seed = 3 } = {}) {
  return `<rect x="-40" y="${y}" width="${width + 80}" height="${height - y + 40}" fill="${fade(top, bottom)}"/>` + many(46, (i, random) => {
    const depth = random(0, 1) ** 1.6;
    const [x, long] = [random(-20, width), 18 + depth * 90];
    const at1 = y + 8 + depth * (height - y);
    return line([[x, at1], [x + long / 2, at1 - 3 - depth * 4], [x + long, at1]], shine, 2 + depth * 4, { opacity: 0.34 });
  }, seed);
}

/** Tess's workshop: an old boat that lies upside down. 460 wide, 270 high without its aerials. */
export const workshop = ({ lit = true, smokeless = false } = {}) => [
  footing(0, 4, 520, 0.3),
  paper(2, line('-120,-232 -138,-330 -118,-352', '#5A463E', 6), line('-166,-318 -104,-330', '#5A463E', 5), line('-160,-296 -108,-304', '#5A463E', 5), line('60,-240 72,-372', '#5A463E', 6), line('36,-348 106,-354', '#5A463E', 5), line('42,-322 100,-326', '#5A463E', 5), oval(73, -376, 8, 8, color.coral),
    smokeless ? '' : box(134, -262, 34, 74, soft('#8B93A8'), { corner: 4 })),
  paper(3, shape('-240,4! -232,-70 -196,-160 -120,-222 0,-244 120,-222 196,-160 232,-70 240,4!', fade('#E88A5E', '#B5583C')), many(5, (i) => line([[-232 + i * 12, -34 - i * 42], [0, -44 - i * 46], [232 - i * 12, -34 - i * 42]], '#9C4A33', 4, { opacity: 0.5 })),
    shape('-246,10! -242,-22! 0,-30! 242,-22! 246,10!', soft('#FFF1DC')), limb('-206,-156 -120,-232 0,-256 120,-232 206,-156', [10, 20, 24, 20, 10], soft('#7A4632'))),
  paper(2, shape('-54,6! -54,-100 0,-146 54,-100 54,6!', soft(color.teal)), line('0,-136 0,4', darker(color.teal, 0.2), 4), oval(34, -54, 6, 6, color.honey)),
  ...[-142, 142].map((x) => paper(2, oval(x, -96, 42, 42, fade('#FBD98A', '#D99A36')), oval(x, -96, 31, 31, lit ? '#FFE39A' : '#A9D6E5'), line([[x, -126], [x, -66]], '#D99A36', 5), line([[x - 30, -96], [x + 30, -96]], '#D99A36', 5))),
  lit ? glow(-142, -96, 130, '#FFDC85', 0.6) + glow(142, -96, 130, '#FFDC85', 0.6) : '',
].join('');

const ripples = (width) => line([[-width / 2 - 20, 4], [-width / 4, 10], [0, 4], [width / 4, 10], [width / 2 + 20, 4]], '#FFFFFF', 6, { opacity: 0.6 });

/** A fishing boat on the water line; looks to the right, 300 long. `crew` stands on deck. */
export const fishingBoat = ({ hex = color.coral, crew = '', lit = false } = {}) => [
  paper(2, line('-96,-60 -96,-210', '#5A463E', 7), line('-96,-204 -146,-70', '#5A463E', 3), lit ? oval(-96, -216, 15, 17, '#FFE39A') : oval(-96, -216, 11, 12, '#E9DCC5')),
  crew,
  paper(2, box(-70, -142, 96, 88, soft('#FFF1DC'), { corner: 8 }), box(-82, -154, 120, 18, soft(hex), { corner: 6 }), box(-52, -124, 52, 40, lit ? '#FFE39A' : '#A9D6E5', { corner: 6 })),
  paper(3, shape('-156,-64! 0,-52 120,-62 176,-92! 150,-26 122,8! -124,8! -148,-24', soft(hex)), line('-152,-50 0,-38 120,-48 166,-74', '#FFF1DC', 8), oval(112, -28, 7, 7, '#5A463E')),
  lit ? glow(-96, -216, 190, '#FFE39A', 1) : '', ripples(280),
].join('');

/** A small boat with a sail, 200 long. */
export const sailBoat = ({ hex = color.honey, sail = '#FFF6E6', crew = '' } = {}) => [
  paper(2, line('6,-30 10,-250', '#7A4632', 8), shape('20,-240! 116,-66 20,-60!', sail), shape('20,-150! 74,-146! 96,-104! 20,-106!', color.coral), shape('0,-226! -66,-70 0,-64!', lighter(hex, 0.3)), shape('10,-252! 52,-264 10,-278!', color.coral)),
  crew, paper(3, shape('-112,-58! 0,-46 118,-60! 92,-8 70,8! -74,8! -96,-14', soft(hex)), line('-106,-42 0,-32 108,-44', '#FFF6E6', 7)), ripples(200),
].join('');

/** A rowing boat that lies upside down on the sand, 380 wide. */
export const blueBoat = () => [
  paper(3, shape('-196,2! -190,-50 -130,-112 0,-134 130,-112 190,-50 196,2! 120,-16 0,-22 -120,-16', fade('#6FB6D2', '#2F7EA6')), many(3, (i) => line([[-182 + i * 20, -36 - i * 28], [0, -56 - i * 28], [182 - i * 20, -36 - i * 28]], '#2A6C90', 4, { opacity: 0.5 })), limb('-150,-102 0,-137 150,-102', [10, 20, 10], soft('#FFF1DC'))),
].join('');

/** Red buoys from the horizon towards us: the line between the islands. */
export const buoys = (from, to, count = 9) => many(count, (i) => {
  const part = (i / (count - 1)) ** 1.7;
  const [x, y, r] = [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part, 4 + part * 16];
  return oval(x, y, r, r * 0.9, soft(color.coral)) + line([[x - r, y + r * 0.2], [x, y + r * 0.4], [x + r, y + r * 0.2]], '#FFF1DC', r * 0.3) + line([[x - r * 1.8, y + r], [x, y + r * 1.2], [x + r * 1.8, y + r]], '#FFFFFF', r * 0.2, { opacity: 0.6 });
});

/** An island far away; 0,0 is the water line. */
export const farIsland = (hex, { light = false } = {}) => shape('-190,4! -150,-34 -96,-54 -50,-104 0,-120 44,-80 90,-60 140,-26 196,4! 0,8', hex) + (light ? glow(40, -84, 60, '#FFE39A', 1) + oval(40, -84, 4, 4, '#FFF3C4') : '');

/** Grandpa's old map, 520 by 330: the other island on the left, ours on the right, and the red line between them. */
export const seaMap = ({ bitten = false, marks = '' } = {}) => [
  paper(2, shape(bitten ? '0,6! 260,-4 520,4! 524,170 516,230! 492,236! 496,262! 468,270! 462,300! 430,298! 420,332! 260,326 4,334! -4,170' : '0,6! 260,-4 520,4! 524,170 516,330! 260,326 4,334! -4,170', fade('#F8E9C6', '#E2C692')),
    line('18,20 260,14 502,20', '#C9A56B', 3), many(16, (i, random) => { const [x, y] = [random(30, 470), random(40, 280)]; return line([[x, y], [x + 12, y - 5], [x + 24, y]], '#8FBFC4', 3, { opacity: 0.7 }); }, 8),
    shape('76,182 90,128 130,108 150,76 186,92 196,138 182,186 136,214 96,206', '#B9C98A'), shape('116,150! 134,116! 152,150!', '#8FA566'), shape('142,164! 158,136! 174,164!', '#8FA566'),
    shape('340,196 352,150 396,140 430,108 462,140 470,190 432,222 376,226', '#B9C98A'), shape('372,192! 378,172 394,164 410,172 416,192!', '#C8704A'), shape('424,184! 438,158! 452,184!', '#8FA566'),
    line('270,24 262,90 276,160 264,230 272,312', color.coral, 9), at(62, 270, [oval(0, 0, 24, 24, 'none', 0, { stroke: '#8A5A2E', 'stroke-width': 3 }), shape('0,-32! 7,0! 0,32! -7,0!', '#8A5A2E'), shape('-24,0! 0,-5! 24,0! 0,5!', color.coral)].join(''))),
  marks, many(4, (i) => oval([12, 508, 12, 400][i], [16, 14, 320, 316][i], 6, 6, '#D99A36')),
].join('');

/** The crab that hides on every page and likes shiny things. */
export const crab = ({ holds = '' } = {}) => paper(1, ...[-1, 1].map((side) => [0, 1, 2].map((i) => line([[side * 18, -12 + i * 4], [side * (34 + i * 3), -18 + i * 8], [side * (38 + i * 4), -2 + i * 3]], '#C4482F', 4)).join('') + line([[side * 20, -20], [side * 38, -34], [side * 34, -46]], '#C4482F', 6) + shape([[side * 26, -48], [side * 30, -64], [side * 40, -54, true], [side * 48, -62], [side * 44, -44]], color.coral)),
  shape('-30,-10 -24,-28 0,-34 24,-28 30,-10 18,2 -18,2', soft(color.coral)), line('-9,-30 -10,-42', '#C4482F', 3), line('9,-30 10,-42', '#C4482F', 3), oval(-10, -45, 6, 6, '#FFFFFF'), oval(10, -45, 6, 6, '#FFFFFF'), oval(-9, -45, 3, 3, color.ink), oval(11, -45, 3, 3, color.ink), line('-7,-12 0,-8 7,-12', '#7A2A2C', 2.6), holds);
export const gull = (x, y, size = 1) => at(x, y, line('-30,-4! -14,-16 0,0! 14,-16 30,-4!', '#FFFFFF', 6), { scale: size });
export const palm = ({ hex = '#6F9A55' } = {}) => footing(0, 0, 90) + paper(2, limb('0,4 10,-90 -6,-180 14,-260', [26, 20, 17, 14], soft('#A9734C')), many(6, (i) => line([[-11 + i * 2, -30 - i * 40], [12 + i * 1.4, -34 - i * 40]], '#8A5A3A', 3)))
  + paper(3, ...['14,-262 -50,-300 -110,-250', '14,-262 -30,-250 -64,-196', '14,-262 70,-306 134,-262', '14,-262 60,-250 96,-200', '14,-262 10,-310 -26,-350', '14,-262 50,-320 90,-338'].map((points, i) => limb(points, [12, 34, 4], soft(i % 2 ? hex : lighter(hex, 0.15))))) + paper(1, oval(8, -252, 12, 12, '#8A5A3A'), oval(26, -250, 11, 11, '#7A4A30'));
export const cottage = (hex, roof) => paper(2, box(-46, -70, 92, 74, soft(hex), { corner: 4 }), box(-12, -42, 24, 46, soft('#7A4632'), { corner: 8 }), box(-36, -54, 18, 20, '#FFE39A', { corner: 3 }), box(18, -54, 18, 20, '#FFE39A', { corner: 3 })) + paper(2, shape('-60,-66! 0,-112! 60,-66!', soft(roof)));
