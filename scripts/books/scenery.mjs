import { at, box, chance, color, darker, fade, fadeOut, footing, glow, inside, lighter, line, many, mix, oval, paper, shape } from './paper.mjs';

/* Places outdoors. Things stand on 0,0 (the middle of their foot) and are put somewhere with `at`. */

const skies = {
  morning: ['#F9C9A8', '#FDF0D2'], day: ['#8FCBE0', '#E9F4EC'], evening: ['#6C5B93', '#F7A77A'],
  night: ['#1B2246', '#4A5590'], grey: ['#8FA3B0', '#DCE4E2'], snow: ['#B9CEDD', '#F1F4F2'],
};
export const sky = (time = 'day', { width = 1280, height = 960 } = {}) => `<rect width="${width}" height="${height}" fill="${fade(...skies[time])}"/>`;

export const sun = (x, y, r = 60, hex = color.honey) => glow(x, y, r * 4, '#FFE3A0', 0.75) + paper(1, oval(x, y, r, r, fadeOut(lighter(hex, 0.5), hex)));
/** `part` 1 is a full moon, 0.3 a thin one. */
export const moon = (x, y, r = 60, part = 1) => glow(x, y, r * 4, '#BFD0FF', 0.6) + paper(1, part >= 1
  ? oval(x, y, r, r, '#FFF3CF') + oval(x - r * 0.3, y - r * 0.15, r * 0.2, r * 0.17, '#F0DDAE') + oval(x + r * 0.3, y + r * 0.35, r * 0.14, r * 0.12, '#F0DDAE') + oval(x + r * 0.28, y - r * 0.42, r * 0.09, r * 0.08, '#F0DDAE')
  : shape(`${x},${y - r}! ${x - r * 0.75},${y - r * 0.65} ${x - r},${y} ${x - r * 0.75},${y + r * 0.65} ${x},${y + r}! ${x - r * (0.9 - part)},${y + r * 0.5} ${x - r * (1 - part)},${y} ${x - r * (0.9 - part)},${y - r * 0.5}`, '#FFF3CF'));
export const stars = (count = 40, { width = 1280, height = 480, seed = 4 } = {}) => many(count, (i, random) => {
  const [x, y, r] = [random(10, width - 10), random(10, height), random(1.6, 4.2)];
  return i % 5 ? `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="${r.toFixed(1)}" fill="#FFF3CF" opacity="${random(0.45, 0.95).toFixed(2)}"/>` : star(x, y, r * 2.6);
}, seed);
export const star = (x, y, r = 10, fill = '#FFF0BF') => shape(Array.from({ length: 10 }, (_, i) => {
  const [angle, reach] = [(i * Math.PI) / 5 - Math.PI / 2, i % 2 ? r * 0.48 : r];
  return [x + Math.cos(angle) * reach, y + Math.sin(angle) * reach, true];
}), fill);
export const cloud = (x, y, width = 220, fill = '#FFFFFF', lift = 2) => at(x, y, paper(lift, shape('-100,18 -92,-12 -62,-22 -44,-52 -6,-58 18,-36 44,-46 70,-26 74,-10 100,2 98,20! 0,24 -96,22!', fill)), { scale: width / 200 });

/** Rolling land from one edge to the other; `y` is its middle height, `swing` how hilly it is. */
export function land(y, fill, { swing = 40, seed = 1, lift = 2, width = 1280, height = 960 } = {}) {
  const random = chance(seed);
  const points = Array.from({ length: 7 }, (_, i) => [-60 + ((i + (i % 6 ? random(-0.32, 0.32) : 0)) * (width + 120)) / 6, y + ((i + seed) % 2 ? -1 : 1) * random(0.2, 1) * swing, i % 6 === 0]);
  return paper(lift, shape([...points, [width + 60, height + 60, true], [-60, height + 60, true]], fill));
}
/** A way that runs from the near edge (`from`, with its width) to a far point, curving by `bend`. */
export const path = (from, to, { width = 320, end = 40, bend = 120, fill = color.oat } = {}) => paper(1, shape([
  [from[0] - width / 2, from[1], true], [(from[0] + to[0]) / 2 - width * 0.28 + bend, (from[1] + to[1]) / 2], [to[0] - end / 2, to[1], true],
  [to[0] + end / 2, to[1], true], [(from[0] + to[0]) / 2 + width * 0.28 + bend, (from[1] + to[1]) / 2], [from[0] + width / 2, from[1], true],
], fill));

const leafMarks = (rx, ry, y, fill, seed) => many(9, (_, random) => {
  const [angle, reach] = [random(0, 6.28), random(0.15, 0.78)];
  const [x, top] = [Math.cos(angle) * rx * reach, y + Math.sin(angle) * ry * reach];
  return shape(`${x - 9},${top + 3}! ${x},${top - 6} ${x + 10},${top - 1}! ${x},${top + 5}`, fill, { opacity: 0.6 });
}, seed);
/** A round tree 300 high; `dots` puts blossom or fruit into it. */
export const tree = ({ fill = color.moss, trunk = color.bark, dots = '', seed = 1, lift = 3 } = {}) => footing(0, 0, 150)
  + paper(lift, shape('-17,4! -12,-80 -9,-160! 12,-160! 13,-80 20,4!', trunk) + line('2,-120 28,-150 46,-176', trunk, 9) + line('0,-104 -28,-134 -42,-158', trunk, 8))
  + paper(lift, shape('-96,-176 -78,-234 -30,-250 -4,-296 52,-282 70,-236 104,-208 98,-160 50,-136 -8,-146 -66,-132', fill) + leafMarks(90, 70, -205, lighter(fill, 0.35), seed)
    + (dots && many(14, (i, random) => oval(Math.cos(i * 2.4) * random(10, 76), -196 + Math.sin(i * 2.4) * random(8, 44), 8, 8, i % 4 ? dots : lighter(dots, 0.4)), seed + 3)));
/** A fir 320 high; `snow` lays snow on it. */
export const fir = ({ fill = color.pine, trunk = color.bark, snow = false, lift = 3 } = {}) => footing(0, 0, 130) + paper(lift, box(-11, -50, 22, 54, trunk, { corner: 3 })
  + [[0, 92, 118], [-72, 76, 104], [-138, 58, 92], [-196, 40, 84]].map(([y, half, tall], i) => shape(`${-half},${y - 34}! 0,${y - 34 - tall}! ${half},${y - 34}! ${half * 0.5},${y - 24} 0,${y - 32} ${-half * 0.5},${y - 22}`, i % 2 ? lighter(fill, 0.1) : fill)
    + (snow ? shape(`${-half},${y - 34}! ${-half * 0.5},${y - 34 - tall * 0.5}! 0,${y - 34 - tall}! ${half * 0.5},${y - 34 - tall * 0.5}! ${half},${y - 34}! ${half * 0.42},${y - 26 - tall * 0.42} ${half * 0.1},${y - 44 - tall * 0.3} ${-half * 0.36},${y - 24 - tall * 0.4}`, color.snow) : '')).join(''));
/** A tall thin tree with few leaves, for edges of a picture and for autumn or winter. */
export const birch = ({ leaves = color.honey, seed = 2 } = {}) => footing(0, 0, 90) + paper(2, shape('-11,4! -8,-190 -3,-390! 5,-390! 9,-190 13,4!', '#F3EDE2')
  + line('0,-200 40,-262 58,-318', '#E7DFD1', 6) + line('0,-250 -34,-300 -52,-350', '#E7DFD1', 6) + many(9, (_, random) => { const y = random(-360, -20); return line(`${random(-7, 0)},${y} ${random(1, 7)},${y + 2}`, color.cocoa, 4); }, seed))
  + (leaves === undefined ? '' : paper(2, many(26, (i, random) => { const [x, y] = [random(-76, 82), random(-410, -255)]; return shape(`${x - 13},${y}! ${x},${y - 9} ${x + 14},${y + 3}! ${x},${y + 9}`, i % 3 ? leaves : darker(leaves, 0.15)); }, seed)));
export const bush = ({ fill = color.moss, dots = '', seed = 1 } = {}) => footing(0, 2, 170) + paper(2, shape('-92,4! -96,-34 -66,-56 -40,-80 -4,-72 24,-92 58,-66 88,-48 94,4! 0,8', fill) + leafMarks(80, 28, -38, lighter(fill, 0.35), seed)
  + (dots && many(9, (_, random) => oval(random(-70, 70), random(-46, -12), 7, 7, dots), seed)));
export const grass = (fill = color.moss, seed = 1) => paper(1, many(6, (i, random) => { const x = -26 + i * 10; const tip = x + random(-18, 18); return shape(`${x - 5},4! ${(x + tip) / 2 - 3},-18 ${tip},${random(-52, -30)}! ${(x + tip) / 2 + 4},-16 ${x + 5},4!`, i % 2 ? fill : lighter(fill, 0.18)); }, seed));
export const flower = (fill = color.coral, { tall = 60, middle = color.honey } = {}) => paper(1, line(`0,2 ${tall * 0.08},${-tall * 0.5} 0,${-tall}`, color.moss, 5) + shape(`2,${-tall * 0.35}! 14,${-tall * 0.62} 30,${-tall * 0.6}! 18,${-tall * 0.38}`, color.moss)
  + Array.from({ length: 6 }, (_, i) => oval(Math.cos(i * 1.047) * 11, -tall + Math.sin(i * 1.047) * 11, 9, 9, fill)).join('') + oval(0, -tall, 7, 7, middle));
export const tulip = (fill = color.coral, tall = 70) => paper(1, line(`0,2 3,${-tall * 0.5} 0,${-tall + 8}`, color.moss, 5) + shape(`1,0! -20,${-tall * 0.4} -16,${-tall * 0.68}! -4,${-tall * 0.36}`, color.moss) + shape(`-15,${-tall - 16}! -7,${-tall - 8}! 0,${-tall - 20}! 8,${-tall - 8}! 15,${-tall - 16}! 14,${-tall + 4} 0,${-tall + 12} -14,${-tall + 4}`, fill));
export const mushroom = (fill = color.coral) => footing(0, 0, 50) + paper(2, shape('-11,2! -8,-26 9,-26 12,2! 0,6', color.cream) + shape('-34,-24! -28,-48 0,-60 28,-48 34,-24! 0,-18', fill) + oval(-12, -42, 6, 5, color.cream) + oval(9, -36, 5, 4, color.cream) + oval(6, -50, 4, 3, color.cream));
export const stone = (fill = color.stone, width = 80) => at(0, 0, footing(0, 0, 100) + paper(2, shape('-48,4! -44,-24 -16,-42 24,-36 46,-12 48,5! 0,8', fill) + shape('-30,-22! -14,-35 14,-31! -8,-26', lighter(fill, 0.3))), { scale: width / 96 });
export const fence = (count = 6, fill = color.cream) => paper(2, box(-14, -62, count * 44, 10, darker(fill, 0.08), { corner: 3 }) + box(-14, -30, count * 44, 10, darker(fill, 0.08), { corner: 3 })
  + many(count, (i, random) => shape(`${i * 44 - 10},4! ${i * 44 - 10},${-74 + random(-5, 5)}! ${i * 44},-90! ${i * 44 + 11},${-74 + random(-5, 5)}! ${i * 44 + 11},4!`, fill), 3));

/** A small house 260 wide; `lit` lets light fall out of its windows. */
export const house = ({ wall = color.butter, roof = color.coral, door = color.teal, lit = false, tall = 190 } = {}) => {
  const pane = (x, y) => box(x, y, 50, 56, color.cream, { corner: 5 }) + box(x + 6, y + 6, 38, 44, lit ? '#FFDC85' : '#A9D6E5', { corner: 3 }) + line(`${x + 25},${y + 7} ${x + 25},${y + 50}`, color.cream, 5) + line(`${x + 7},${y + 28} ${x + 44},${y + 28}`, color.cream, 5);
  return footing(0, 2, 300) + paper(3, box(54, -tall - 104, 30, 70, darker(wall, 0.25), { corner: 3 })) + paper(3, box(-116, -tall, 232, tall + 4, fade(lighter(wall, 0.3), wall), { corner: 4 })
    + box(-26, -100, 54, 104, door, { corner: 22 }) + oval(16, -46, 4, 4, color.honey) + pane(-96, -tall + 44) + pane(46, -tall + 44))
    + paper(3, shape(`-146,${-tall + 10}! -96,${-tall - 60} 0,${-tall - 112}! 96,${-tall - 60} 146,${-tall + 10}! 0,${-tall + 4}`, roof)
      + many(3, (row) => line(Array.from({ length: 9 }, (_, i) => `${(i - 4) * (27 - row * 6)},${-tall - 14 - row * 26 + (i % 2 ? 9 : 0)}`).join(' '), darker(roof, 0.16), 4)))
    + (lit ? glow(-71, -tall + 72, 90, '#FFDC85', 0.8) + glow(71, -tall + 72, 90, '#FFDC85', 0.8) : '');
};
export const streetLamp = ({ lit = false, tall = 300 } = {}) => footing(0, 0, 60) + paper(2, box(-15, -12, 30, 16, color.ink, { corner: 4 }) + box(-5, -tall, 10, tall, color.ink, { corner: 3 }) + shape(`-22,${-tall}! -28,${-tall - 46}! 28,${-tall - 46}! 22,${-tall}!`, lit ? '#FFE39A' : '#DDEBEA') + shape(`-36,${-tall - 44}! 0,${-tall - 72}! 36,${-tall - 44}!`, color.ink))
  + (lit ? glow(0, -tall - 24, 190, '#FFDC85', 0.9) : '');
export const puddle = (width = 220, fill = '#9CC7D4') => paper(1, at(0, 0, shape('-100,2 -70,-16 -20,-20 40,-17 92,-8 98,8 50,18 -10,17 -70,16', fill) + line('-50,-5 -10,-9 20,-8', '#FFFFFF', 4, { opacity: 0.6 }) + line('20,7 50,5', '#FFFFFF', 4, { opacity: 0.5 }), { scale: width / 200 }));
export const rain = (count = 130, { width = 1280, height = 960, seed = 9 } = {}) => many(count, (_, random) => { const [x, y, long] = [random(0, width), random(-20, height), random(16, 34)]; return line(`${x},${y} ${x - long * 0.28},${y + long}`, '#FFFFFF', random(2, 4), { opacity: random(0.3, 0.65).toFixed(2) }); }, seed);
export const snowfall = (count = 110, { width = 1280, height = 960, seed = 5 } = {}) => many(count, (_, random) => oval(random(0, width), random(0, height), random(3, 9), random(3, 9), '#FFFFFF', 0, { opacity: random(0.55, 0.95).toFixed(2) }), seed);

/* Indoors. The back wall ends at `floor`; furniture stands on 0,0. */

/** `wallpaper`: 'dots', 'stripes', 'leaves' or nothing. */
export function room({ wall = '#F3DFC0', ground = color.clay, floor = 640, wallpaper = 'dots', width = 1280, height = 960 } = {}) {
  const mark = darker(wall, 0.09);
  const marks = {
    dots: () => many(Math.ceil(floor / 80) * 17, (i) => oval((i % 17) * 80 + (Math.floor(i / 17) % 2) * 40, Math.floor(i / 17) * 80 + 30, 6, 6, mark)),
    stripes: () => many(16, (i) => box(i * 86, -10, 34, floor + 10, mark, { corner: 2 })),
    leaves: () => many(Math.ceil(floor / 90) * 15, (i) => { const [x, y] = [(i % 15) * 92 + (Math.floor(i / 15) % 2) * 46, Math.floor(i / 15) * 90 + 36]; return shape(`${x - 12},${y + 12}! ${x - 8},${y - 8} ${x + 13},${y - 13}! ${x + 9},${y + 8}`, mark); }),
  };
  return `<rect width="${width}" height="${floor + 20}" fill="${fade(lighter(wall, 0.35), wall)}"/>${marks[wallpaper]?.() ?? ''}`
    + paper(1, `<rect x="-40" y="${floor}" width="${width + 80}" height="${height - floor + 40}" fill="${fade(ground, darker(ground, 0.22))}"/>` + many(6, (i) => line(`-40,${floor + 20 + i * i * 12 + i * 18} ${width + 40},${floor + 16 + i * i * 12 + i * 18}`, darker(ground, 0.2), 3, { opacity: 0.5 })))
    + paper(1, box(-40, floor - 26, width + 80, 30, color.cream, { corner: 3 }));
}
/** A window 300 wide whose view is drawn by you: 0,0 is its upper left corner, 300 by 320. */
export const window = (view = sky('day', { width: 300, height: 320 }), { frame = color.cream, curtains = color.coral } = {}) => paper(2, box(-18, -18, 336, 356, frame, { corner: 10 }) + inside('<rect width="300" height="320" rx="4"/>', view) + line('150,0 150,320', frame, 12) + line('0,160 300,160', frame, 12) + box(-34, 330, 368, 22, darker(frame, 0.06), { corner: 6 }))
  + (curtains === undefined ? '' : paper(3, shape('-58,-44! 70,-44! 52,90 4,190 -30,330! -62,330!', curtains) + line('-36,-30 -40,120 -46,310', darker(curtains, 0.16), 5) + line('4,-30 -6,90 -22,220', darker(curtains, 0.16), 5))
    + paper(3, shape('358,-44! 230,-44! 248,90 296,190 330,330! 362,330!', curtains) + line('336,-30 340,120 346,310', darker(curtains, 0.16), 5) + line('296,-30 306,90 322,220', darker(curtains, 0.16), 5)) + paper(2, line('-84,-48 384,-48', color.bark, 13)));
/** A table whose top is at -`tall`. */
export const table = ({ width = 560, tall = 190, fill = color.bark, cloth = '' } = {}) => footing(0, 4, width * 1.05) + paper(2, box(-width / 2 + 34, -tall, 30, tall + 6, darker(fill, 0.15), { corner: 6 }) + box(width / 2 - 64, -tall, 30, tall + 6, darker(fill, 0.15), { corner: 6 }))
  + paper(3, box(-width / 2, -tall - 22, width, 38, lighter(fill, 0.14), { corner: 14 })) + (cloth && paper(2, shape(`${-width * 0.42},${-tall - 24}! ${width * 0.42},${-tall - 24}! ${width * 0.43},${-tall + 52}! ${width * 0.2},${-tall + 62} 0,${-tall + 50} ${-width * 0.2},${-tall + 62} ${-width * 0.43},${-tall + 50}!`, cloth)));
export const rug = (width = 620, fill = color.teal) => paper(1, oval(0, 0, width / 2, width / 8, fill) + oval(0, 0, width * 0.41, width / 10.4, lighter(fill, 0.3)) + oval(0, 0, width * 0.35, width / 12.6, fill));
export const hangingLamp = ({ shade = color.coral, long = 150, lit = true } = {}) => paper(2, line(`0,-20 0,${long}`, color.ink, 5) + shape(`-24,${long}! 24,${long}! 74,${long + 66}! 0,${long + 74} -74,${long + 66}!`, shade)) + (lit ? glow(0, long + 90, 330, '#FFE0A0', 0.75) : '');
export const pictureFrame = (content, { width = 130, height = 100, fill = color.bark, back = color.mist } = {}) => paper(2, box(-10, -10, width + 20, height + 20, fill, { corner: 5 }) + inside(`<rect width="${width}" height="${height}"/>`, `<rect width="${width}" height="${height}" fill="${back}"/>`, content));
export const pottedPlant = ({ pot = color.coral, fill = color.moss } = {}) => footing(0, 2, 100) + paper(2, [-58, 56, -32, 34, 2].map((turn, i) => at(turn * 0.2, -66, shape('-6,0! -19,-52 0,-112! 17,-52 6,0!', i % 2 ? fill : lighter(fill, 0.2)) + line('0,-6 0,-84', darker(fill, 0.15), 2.5), { turn })).join('') + shape('-42,-66! 42,-66! 32,4! -32,4!', pot) + box(-48, -76, 96, 20, lighter(pot, 0.15), { corner: 5 }));
export const shelf = (width = 300, things = '', fill = color.bark) => paper(2, box(-width / 2 + 30, 8, 12, 34, darker(fill, 0.2), { corner: 3 }) + box(width / 2 - 42, 8, 12, 34, darker(fill, 0.2), { corner: 3 }) + box(-width / 2, 0, width, 16, fill, { corner: 5 })) + things;
export const books = (count = 6, seed = 1) => paper(1, many(count, (i, random) => { const tall = random(58, 88); return box(i * 21, -tall, 18, tall, [color.coral, color.teal, color.honey, color.plum, color.sea, color.moss][Math.floor(random(0, 6))], { corner: 3 }) + line(`${i * 21 + 4},${-tall + 14} ${i * 21 + 14},${-tall + 14}`, color.cream, 3); }, seed));
export const steam = (height = 90) => [-22, 2, 26].map((x, i) => line(`${x},0 ${x + 11},${-height * 0.28} ${x - 7},${-height * 0.6} ${x + 6},${-height + i * 9}`, '#FFFFFF', 8, { opacity: 0.55, filter: 'url(#soft)' })).join('');

/* Small friends to discover. They face right. */

/** The snail that hides on every page; about 90 wide. */
export const snail = ({ shell = color.coral, body = color.oat } = {}) => footing(0, 2, 84) + paper(2, shape('-48,3! -22,-10 14,-12 28,-26 30,-44 46,-46 52,-30 46,-6 36,4! -4,6', body) + line('38,-42 36,-58 33,-66', body, 4) + line('46,-42 50,-56 54,-63', body, 4) + oval(33, -67, 4, 4, color.ink) + oval(54, -64, 4, 4, color.ink) + line('42,-24 46,-21 50,-25', color.ink, 2.5))
  + paper(2, oval(-5, -28, 30, 28, shell) + line('-5,-28 -1,-33 -10,-38 -18,-28 -8,-15 9,-22 8,-40 -8,-48 -25,-38', darker(shell, 0.28), 5));
export const ladybird = () => paper(1, oval(14, -8, 8, 8, color.ink) + shape('-16,2! -14,-16 0,-22 13,-14 14,2!', color.coral) + line('0,-21 -1,1', color.ink, 2.5) + oval(-8, -9, 3, 3, color.ink) + oval(6, -10, 3, 3, color.ink) + oval(17, -11, 2, 2, '#FFFFFF'));
export const butterfly = (fill = color.honey) => paper(2, shape('0,0! -12,-30 -34,-32 -32,-8 -6,2', fill) + shape('0,0! 10,-34 32,-38 34,-12 6,2', lighter(fill, 0.25)) + shape('0,2! -20,4 -22,20 -6,20', mix(fill, color.coral, 0.4)) + shape('0,2! 18,2 24,16 8,20', mix(fill, color.coral, 0.3)) + line('0,-8 1,16', color.ink, 5) + line('0,-8 -6,-20', color.ink, 2) + line('1,-8 9,-20', color.ink, 2));
export const bird = ({ fill = color.sea, belly = color.butter } = {}) => paper(2, shape('-52,-30! -30,-22 -20,-44 6,-56 26,-42 28,-20 8,2 -18,0 -30,-12', fill) + shape('0,-2! 22,-14 26,-32 8,-26', belly) + shape('-24,-24! -4,-34 10,-18 -8,-10', darker(fill, 0.18)) + shape('26,-42! 44,-35! 27,-31!', color.honey) + oval(15, -43, 3.5, 4, color.ink) + line('-6,0 -6,12', color.honey, 4) + line('6,0 6,12', color.honey, 4));
