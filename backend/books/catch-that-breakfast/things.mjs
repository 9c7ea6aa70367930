import { at, box, chance, color, darker, fade, footing, house, inside, lighter, line, many, oval, paper, shape, sky, streetLamp } from '../../../scripts/books/kit.mjs';
import { limb } from '../../../scripts/books/limb.mjs';
import { lit } from './people.mjs';

/** An umbrella from the side; 0,0 in the bend of its handle, 400 high, 330 wide. `patch` is the mark of Grandpa's old one. */
export function umbrella({ hex = color.teal, patch = false, pole = true } = {}) {
  const top = -390;
  const canopy = '-172,-262! -150,-330 -84,-378 0,-392 84,-378 150,-330 172,-262! 144,-278 116,-262! 88,-280 58,-262! 28,-280 0,-262! -28,-280 -58,-262! -88,-280 -116,-262! -144,-278';
  return [pole ? paper(1, line([[0, top - 14], [0, -200], [0, -30], [8, -6], [26, 0], [42, -8], [46, -26]], color.bark, 11)) : '',
    paper(2, shape(canopy, lit(hex)), [[-116, -262, -70], [-58, -262, -34], [0, -262, 0], [58, -262, 34], [116, -262, 70]].map(([x, y, bend]) => line([[x, y], [bend * 1.34, -330], [0, top]], darker(hex, 0.26), 3.5)),
      shape('-172,-262! -150,-330 -84,-378 0,-392! -60,-340 -116,-262! -144,-278', '#FFFFFF', { opacity: 0.13 }),
      patch ? shape('64,-338! 104,-330! 96,-294! 60,-302!', color.coral) + line('70,-331 98,-326 91,-300 66,-306 70,-331', color.cream, 2.5, { 'stroke-dasharray': '6 6' }) : '')];
}

/* Breakfast: each thing about as large as a hand, 0,0 in its middle. */
export const egg = () => paper(1, shape('-42,6 -40,-14 -18,-22 6,-20 30,-24 46,-6 36,12 14,18 -8,22 -28,20', '#FFFDF6'), oval(2, -3, 15, 13, fade('#FFD25C', '#F5A52E')), oval(-3, -8, 4, 2.6, '#FFFFFF', 0, { opacity: 0.8 }));
export const pancake = () => paper(1, oval(0, 4, 44, 18, '#C9803F'), oval(0, 0, 44, 18, lit('#E9AE5F')), oval(0, -1, 34, 12, '#F0BF77'), shape('-12,-8! 6,-12! 12,-3! -5,2!', '#FFE88F'));
export const jam = () => paper(1, shape('-26,-22! -30,-8 -28,28 -20,34 20,34 28,28 30,-8 26,-22!', lit(color.berry)), oval(0, 8, 17, 15, color.cream), oval(-3, 7, 7, 7, color.coral), oval(5, 10, 6, 6, color.coral), shape('-30,-22! -27,-40! 27,-40! 30,-22!', lit(color.coral)), line('-14,-39 -16,-23', color.cream, 5), line('0,-39 0,-23', color.cream, 5), line('14,-39 16,-23', color.cream, 5));
const bread = () => paper(1, shape('-56,14 -62,-10 -44,-28 0,-34 44,-28 62,-10 56,14 0,20', lit('#D08A48')), line('-30,-20 -20,0', '#F0C283', 6), line('-6,-24 4,-2', '#F0C283', 6), line('18,-22 28,-2', '#F0C283', 6));
export const teapot = (hex = color.cream) => paper(1, line('40,-22 66,-26 66,14 36,18', hex, 10), shape('-38,-4! -70,-30 -78,-26 -56,20 -34,24', lit(hex)), shape('-42,-10 -34,-36 0,-44 34,-36 42,-10 36,28 0,36 -36,28', lit(hex)), oval(0, -47, 9, 8, color.coral), line('-32,-32 0,-38 32,-32', color.coral, 4), [-20, 0, 20].map((x) => oval(x, 2, 6, 6, color.sky)));
/** A string of sausages through the points. */
export const sausages = (points) => paper(1, points.slice(1).map(([x, y], i) => { const [a, b] = points[i]; const [mx, my] = [(a + x) / 2, (b + y) / 2]; const turn = (Math.atan2(y - b, x - a) * 180) / Math.PI; const half = Math.hypot(x - a, y - b) / 2; return at(mx, my, [oval(0, 0, half + 1, 12, lit('#C4604A')), line([[-half * 0.5, -4], [half * 0.3, -5]], '#E39B82', 3.5)], { turn }); }));

/** The breakfast basket: 0,0 where a hook would hold it. 260 wide, 230 high. `food` can be turned off. */
export function basket({ food = true } = {}) {
  const weave = many(4, (row) => many(9, (i) => line([[-112 + i * 28 + (row % 2) * 12 - 12, 158 + row * 20], [-100 + i * 28 + (row % 2) * 12, 153 + row * 20], [-88 + i * 28 + (row % 2) * 12, 158 + row * 20]], '#A8703F', 5)));
  const body = shape('-128,140! -108,226 -84,236 84,236 108,226 128,140!', lit('#D3A064'));
  return [paper(1, line('-112,146 -96,50 -40,4 0,0 40,4 96,50 112,146', '#A8703F', 13)),
    food ? [at(-72, 100, bread(), { turn: -40 }), at(72, 106, teapot(), { scale: 1.1 }), at(-4, 96, jam(), { scale: 1.25 }), at(34, 138, egg(), { scale: 0.9 }), at(-56, 140, pancake(), { scale: 0.95 }), at(-50, 130, pancake(), { scale: 0.95 })] : '',
    paper(2, body, inside(body, weave), shape('-136,146 -130,132 0,140 130,132 136,146 130,158 0,166 -130,158', lit('#E0B57C')))];
}

/** What takes off: umbrella, basket, sausages. 0,0 where they hold on to each other. */
export const flyingBreakfast = ({ turn = 0, food = true, tail = [[100, 150], [150, 178], [186, 216], [206, 262]] } = {}) => [at(0, 0, umbrella({ patch: true }), { turn }), tail ? sausages(tail) : '', at(20, -2, basket({ food }), { turn: -turn * 0.4 })];

/** Nico's dog, who has only ever wanted one thing. 0,0 under his feet, 250 long, faces right. `painted` after he met the painter. */
export function dog({ mood = 'happy', painted = false, full = false, run = 0 } = {}) {
  const coat = '#9A5B3B';
  const leg = (x, swing) => limb([[x, -46], [x + swing * 0.6, -22], [x + swing, -6]], [24, 20, 18], darker(coat, 0.1)) + oval(x + swing + 5, -5, 15, 8, darker(coat, 0.1));
  const belly = full ? 26 : 0;
  const eyes = { happy: oval(112, -104, 6.5, 8, color.ink) + oval(110, -107, 2.2, 2.4, '#FFFFFF'), asleep: line('103,-104 111,-98 119,-104', color.ink, 4), surprised: oval(112, -104, 8, 10, color.ink) + oval(109, -108, 2.8, 3, '#FFFFFF') };
  return [paper(1, limb([[-96, -74], [-126, -96], [-140, -130]], [16, 11, 5], coat), leg(-74, -run), leg(64, run), leg(-54, run), leg(82, -run)),
    paper(1, shape([[-104, -70], [-84, -94], [0, -90], [80, -98], [100, -72], [88, -42], [40, -34 + belly * 0.6], [-10, -34 + belly], [-60, -36 + belly * 0.6], [-96, -44]], lit(coat)), painted ? shape('-70,-96 -30,-98 -6,-90 -14,-62 -30,-70 -36,-50 -50,-66 -66,-60 -76,-78', lit(color.mint)) : '',
      shape('84,-92! 78,-122 100,-142 130,-138 146,-118 176,-108 184,-92 170,-80 130,-78 100,-66', lit(coat)), shape('150,-92 182,-96 176,-82 150,-80', lighter(coat, 0.3)), oval(180, -103, 11, 9, color.ink),
      line('140,-88 156,-82 170,-86', color.ink, 3.5), eyes[mood], shape('92,-136 112,-128 108,-92 92,-66 74,-74 74,-110', lit(darker(coat, 0.24))), shape('82,-84! 102,-66! 98,-54! 76,-72!', color.coral))];
}

/** A tabby who watches from above. 0,0 under her, 120 high. */
export const cat = ({ look = [0, 0] } = {}) => paper(1, limb([[34, -8], [70, -4], [78, -40]], [16, 13, 9], '#C8873F'), shape('-38,2 -44,-40 -26,-70 26,-70 44,-40 40,2 0,6', lit('#DB9A4C')), shape('-46,-118! -30,-106 30,-106 46,-118! 46,-74 24,-52 -24,-52 -46,-74', lit('#DB9A4C')), line('-8,-104 -8,-92', '#A8672C', 5), line('6,-104 6,-92', '#A8672C', 5),
  [-1, 1].map((side) => oval(side * 19 + look[0] * 4, -82 + look[1] * 4, 6, 8, color.ink)), shape('-5,-72! 5,-72! 0,-66!', color.coral), line('-10,-62 -4,-59 0,-63 4,-59 10,-62', color.ink, 3), oval(0, -22, 20, 20, '#F3D6A6'));

export const homes = [
  { wall: '#FBE3B0', roof: color.coral, door: color.teal }, { wall: '#F4B9A2', roof: '#3E7C86', door: color.honey }, { wall: '#BFDCC6', roof: color.plum, door: color.berry }, { wall: '#F8E9C8', roof: '#4E6E9E', door: color.coral },
  { wall: '#EBA9A0', roof: '#5B4A73', door: color.cream }, { wall: '#BBDDE6', roof: '#D9694B', door: color.plum }, { wall: '#F2D08A', roof: '#5E8A67', door: color.berry },
];
/** Nico's street: houses from number `from` on, standing at `y`; `behind` them there may be more in the sky. */
export function street({ from = 0, y = 640, time = 'day', count = 5, shift = 0, behind = '' } = {}) {
  const random = chance(from + 3);
  const stones = many(70, (_, r) => { const [x, down] = [r(-20, 1300), r(0, 1)]; return oval(x, y + 110 + down * (850 - y), 16 + down * 26, 6 + down * 9, '#A79FAE', 0, { opacity: 0.35 }); }, from + 11);
  return [sky(time), time === 'day' ? many(4, (i, r) => at(i * 330 + r(0, 240), r(60, 250),  paper(1, shape('-100,18 -92,-12 -62,-22 -44,-52 -6,-58 18,-36 44,-46 70,-26 100,2 98,20! 0,24 -96,22!', '#FFFFFF', { opacity: 0.9 })), { scale: r(0.6, 1.1) }), from + 5) : '', behind,
    paper(1, shape([[-60, y, true], [-60, y - 150, true], [180, y - 210], [520, y - 150], [860, y - 220], [1340, y - 160, true], [1340, y, true]], lit(time === 'grey' ? '#8BA598' : '#A9CBA0'))),
    Array.from({ length: count }, (_, i) => at(130 + shift + i * 262, y, house({ ...homes[(from + i) % homes.length], tall: 190 + random(0, 34) }), { scale: 1.01 })),
    paper(2, `<rect x="-40" y="${y}" width="1400" height="420" fill="${lit(time === 'grey' ? '#B9B3BE' : '#D9CDBD')}"/>`), paper(1, `<rect x="-40" y="${y + 76}" width="1400" height="420" fill="${lit(time === 'grey' ? '#8E8B9F' : '#BDB2BC')}"/>`), stones];
}
/** The same street from its lower end: it winds up the hill between the houses. */
export function steepStreet() {
  const row = [[566, 380, 0.2], [742, 384, 0.22], [500, 432, 0.3], [812, 440, 0.32], [396, 520, 0.46], [914, 532, 0.48], [232, 660, 0.74], [1066, 672, 0.76], [10, 850, 1.12], [1276, 862, 1.14]];
  const kerb = '600,360! 520,440 480,540 330,700 20,980! 1290,980! 1000,720 850,560 790,440 700,360!';
  const cobbles = many(120, (_, random) => { const y = 380 + random() ** 1.6 * 580; const near = (y - 340) / 600; return oval(650 + random(-1, 1) * (70 + near * 560), y, 5 + near * 26, 2 + near * 10, '#A79FAE', 0, { opacity: 0.4 }); }, 12);
  return [sky('day'), paper(1, shape('-60,520! 120,420 380,360 660,320 960,370 1180,430 1340,520! 1340,1000! -60,1000!', lit('#A9CBA0'))), paper(2, shape(kerb, lit('#D9CDBD'))), inside(shape(kerb, '#000000'), shape('622,360! 560,450 530,560 400,720 150,980! 1160,980! 930,720 800,560 750,440 684,360!', lit('#BDB2BC')), cobbles),
    row.map(([x, y, scale], i) => at(x, y, house({ ...homes[(i * 3 + 1) % homes.length] }), { scale }))];
}

export const lamp = () => streetLamp({ tall: 330 });

/** A table laid for many: 0,0 on the ground below its middle. */
export const longTable = (width = 900, tall = 200) => { const cloth = shape([[-width / 2, -tall, true], [width / 2, -tall, true], [width / 2 + 14, -tall + 100], [width / 2 - 10, -tall + 122, true], [width * 0.25, -tall + 106], [0, -tall + 124], [-width * 0.25, -tall + 106], [-width / 2 + 10, -tall + 122, true], [-width / 2 - 14, -tall + 100]], lit(color.cream));
  return [footing(0, 4, width), paper(2, box(-width / 2 + 40, -tall, 26, tall + 4, lit(color.bark)), box(width / 2 - 66, -tall, 26, tall + 4, lit(color.bark))), paper(2, cloth, inside(cloth, Array.from({ length: Math.ceil(width / 62) + 1 }, (_, i) => box(-width / 2 + i * 62, -tall - 10, 26, 150, color.coral, { opacity: 0.55, corner: 0 })), box(-width, -tall + 16, width * 2, 22, color.coral, { opacity: 0.4, corner: 0 }), box(-width, -tall + 66, width * 2, 22, color.coral, { opacity: 0.4, corner: 0 })))]; };
export const plate = (...food) => [paper(1, oval(0, 4, 54, 14, '#CFC7C4'), oval(0, 0, 54, 14, lit(color.cream)), oval(0, 0, 38, 9, '#F1EADF')), at(0, -8, food)];

/** The dog with his teeth in something: 0,0 where he bites. */
export const hangingDog = (look) => at(23, 200, dog({ mood: 'surprised', run: 14, ...look }), { turn: -70 });
export const letter = (turn = 0) => at(0, 0, paper(1, box(-30, -20, 60, 40, lit(color.cream), { corner: 3 }), line('-28,-18 0,6 28,-18', darker(color.oat, 0.15), 3.5), oval(0, 4, 6, 6, color.coral)), { turn });
/** A postbox, 250 high. */
export const postbox = () => [footing(0, 2, 150), paper(2, shape('-56,2! -54,-190 -40,-226 0,-240 40,-226 54,-190 56,2! 0,8', lit(color.coral)), box(-34, -176, 68, 13, color.ink, { corner: 5 }), box(-26, -146, 52, 40, lit(color.cream), { corner: 4 }), line('-16,-132 16,-132', color.ink, 3), line('-16,-120 8,-120', color.ink, 3), shape('-62,2! -62,-22! 62,-22! 62,2!', lit(darker(color.coral, 0.2))))];
/** A ladder between two points. */
export const ladder = (foot, top, rungs = 9) => { const [dx, dy] = [top[0] - foot[0], top[1] - foot[1]]; const long = Math.hypot(dx, dy); const [nx, ny] = [(-dy / long) * 42, (dx / long) * 42];
  return paper(2, Array.from({ length: rungs }, (_, i) => { const part = (i + 0.6) / rungs; const [x, y] = [foot[0] + dx * part, foot[1] + dy * part]; return line([[x - nx, y - ny], [x + nx, y + ny]], '#C99A5F', 11); }), [-1, 1].map((side) => line([[foot[0] + nx * side, foot[1] + ny * side], [top[0] + nx * side, top[1] + ny * side]], '#B07F48', 14))); };

/**
 * An umbrella from a window above: eight panels, 350 wide. `pattern` 'dots' or 'ring'; `open` shows its inside,
 * with the handle towards us.
 */
export function canopy(hex, { pattern, patch = false, open = false } = {}) {
  const rim = Array.from({ length: 8 }, (_, i) => [Math.cos((i / 8) * Math.PI * 2 + 0.2) * 175, Math.sin((i / 8) * Math.PI * 2 + 0.2) * 175]);
  const between = ([x, y], [a, b], reach) => [((x + a) / 2) * reach, ((y + b) / 2) * reach];
  const outline = shape(rim.flatMap((corner, i) => [[...corner, true], between(corner, rim[(i + 1) % 8], 0.94)]), lit(hex));
  const shaded = rim.map((corner, i) => (i % 2 ? '' : shape([[0, 0, true], [...corner, true], between(corner, rim[(i + 1) % 8], 0.94), [...rim[(i + 1) % 8], true]], darker(hex, 0.1))));
  const marks = { dots: () => rim.map((corner, i) => { const [x, y] = between(corner, rim[(i + 1) % 8], 0.62); return oval(x, y, 15, 15, lighter(hex, 0.6)); }), ring: () => oval(0, 0, 112, 112, 'none', 0, { stroke: lighter(hex, 0.6), 'stroke-width': 17, opacity: 0.8 }) };
  return paper(4, outline, shaded, marks[pattern]?.() ?? '', rim.map((corner) => line([[0, 0], corner], open ? '#8F8B92' : darker(hex, 0.26), open ? 5 : 4)),
    open ? [oval(0, 0, 110, 110, color.ink, 0, { opacity: 0.13 }), oval(0, 0, 60, 60, color.ink, 0, { opacity: 0.14 }), line('0,0 26,-50 44,-84', color.bark, 11), line('44,-84 54,-108 80,-106 84,-82', color.bark, 14)] : oval(0, 0, 9, 9, color.bark),
    patch ? [shape('-104,50! -62,44! -58,86! -100,90!', color.coral), line('-97,56 -68,52 -64,80 -94,83 -97,56', color.cream, 3, { 'stroke-dasharray': '7 6' })] : '');
}

/** An umbrella held upside down over somebody's head, full of what fell into it. 0,0 where the hands hold it, 340 wide. */
export function bowl(hex, ...food) {
  return [paper(1, line('0,-20 0,-330', color.bark, 10), line('0,-330 4,-356 26,-360 42,-348 44,-330', color.bark, 12)), paper(1, oval(0, -132, 168, 30, darker(hex, 0.34))), at(0, -140, food),
    paper(3, shape('-172,-134! -150,-66 -84,-16 0,-2! 84,-16 150,-66 172,-134! 144,-112 116,-124! 88,-102 58,-114! 28,-98 0,-110! -28,-98 -58,-114! -88,-102 -116,-124! -144,-112', lit(hex)), [[-116, -124, -76], [-58, -114, -38], [0, -110, 0], [58, -114, 38], [116, -124, 76]].map(([x, y, bend]) => line([[x, y], [bend * 1.2, -54], [0, -2]], darker(hex, 0.26), 3.5)))];
}
