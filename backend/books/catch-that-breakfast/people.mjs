import { at, color, darker, face, fade, inside, lighter, line, oval, paper, shape } from '../../../scripts/books/kit.mjs';
import { limb } from '../../../scripts/books/limb.mjs';

/** Paper under a little light from above. */
export const lit = (hex) => fade(lighter(hex, 0.12), darker(hex, 0.1));

/* Hair: `behind` the head and in `front` of it; 0,0 is the middle of the face, which is about 170 wide. */
const hair = {
  none: () => ({}),
  /** Nico: it has never met a comb. */
  mop: (hex) => ({ behind: shape('-92,-10 -98,-66 -60,-108 -10,-112 54,-112 94,-70 92,-8 60,20 -60,20', lit(hex)),
    front: shape('-86,-18! -94,-70! -76,-66 -72,-106! -44,-96 -28,-126! -4,-106 26,-128! 36,-102 70,-108! 68,-84 98,-72! 84,-50 88,-16! 70,-38 54,-54 34,-44! 24,-62 -6,-44! -18,-62 -44,-40! -58,-52 -74,-36', lit(hex)) }),
  tufts: (hex) => ({ behind: shape('-80,-40 -116,-52 -122,-18 -104,16 -76,24', lit(hex)) + shape('80,-40 116,-52 122,-18 104,16 76,24', lit(hex)), front: line('-10,-88 -2,-108 12,-112', hex, 5) + line('4,-90 14,-104 28,-104', hex, 5) }),
  bun: (hex) => ({ behind: oval(0, -122, 44, 38, lit(darker(hex, 0.06))) + shape('-94,10 -98,-56 -60,-104 0,-112 60,-104 98,-56 94,10 60,30 -60,30', lit(hex)), front: shape('-86,-12! -84,-66 -44,-98 0,-102 44,-98 84,-66 86,-12! 66,-46 10,-70 -12,-62 -60,-40', lit(hex)) }),
  short: (hex) => ({ behind: shape('-90,0 -92,-60 -50,-100 0,-106 50,-100 92,-60 90,0', lit(hex)), front: shape('-86,-14! -90,-66 -50,-104 10,-112 62,-100 92,-58 86,-14! 72,-52 30,-58 -20,-70 -66,-46', lit(hex)) }),
  curls: (hex) => ({ behind: [[-84, -30], [-92, 8], [-74, -66], [-40, -96], [0, -106], [40, -96], [74, -66], [84, -30], [92, 8], [-84, 40], [84, 40]].map(([x, y]) => oval(x, y, 36, 34, lit(hex))).join(''), front: [[-66, -62], [-34, -82], [0, -88], [34, -82], [66, -62]].map(([x, y]) => oval(x, y, 27, 22, lit(hex))).join('') }),
  tails: (hex) => ({ behind: [-1, 1].map((side) => shape([[side * 76, -40], [side * 124, -70], [side * 146, -20], [side * 130, 36], [side * 112, 0], [side * 80, -10]], lit(hex))).join('') + shape('-90,6 -94,-58 -52,-102 0,-108 52,-102 94,-58 90,6', lit(hex)), front: shape('-86,-10! -90,-64 -46,-104 0,-108 46,-104 90,-64 86,-10! 60,-50 0,-72! -60,-50', lit(hex)) }),
  long: (hex) => ({ behind: shape('-92,86 -104,0 -94,-62 -52,-104 0,-110 52,-104 94,-62 104,0 92,86 0,70', lit(hex)), front: shape('-86,0! -90,-62 -46,-104 0,-108 46,-104 90,-62 86,0! 70,-44 36,-60 0,-50 -40,-54 -70,-36', lit(hex)) }),
};

/** Features move a little where the head looks. `on` is drawn over everything: a hat, an egg. */
function head({ mood = 'happy', look = [0, 0], skin = '#F0B48C', locks = 'short', hex = '#4A2F2B', moustache, glasses, nose = 8, on = '' } = {}) {
  const [dx, dy] = [look[0] * 14, look[1] * 11];
  const { behind = '', front = '' } = hair[locks](hex);
  const ear = (side) => oval(side * 84 - dx * 0.4, 4, 17, 21, lit(skin)) + oval(side * 84 - dx * 0.4, 4, 8, 11, darker(skin, 0.16));
  return paper(1, behind, ear(-1), ear(1), shape('0,-92 52,-84 82,-44 86,6 70,56 34,84 0,90 -34,84 -70,56 -86,6 -82,-44 -52,-84', lit(skin)),
    at(dx, -2 + dy, face({ mood, look, size: 10, gap: 70, mouth: moustache ? 56 : 46, width: moustache ? 34 : 44, cheeks: color.coral })),
    oval(dx * 1.5, 20 + dy, nose, nose * 0.86, darker(skin, 0.15)),
    moustache ? shape([[0, 30], [22, 24], [50, 36], [66, 26, true], [58, 52], [26, 56], [0, 42], [-26, 56], [-58, 52], [-66, 26, true], [-50, 36], [-22, 24]].map(([x, y, corner]) => [x + dx * 1.3, y + dy, corner]), lit(moustache)) : '',
    glasses ? [-1, 1].map((side) => oval(side * 35 + dx * 1.1, -2 + dy, 25, 24, '#FFFFFF', 0, { 'fill-opacity': 0.15, stroke: glasses, 'stroke-width': 5 })).join('') + line([[-10 + dx, -4 + dy], [10 + dx, -4 + dy]], glasses, 5) : '', front, on);
}

/**
 * A person, 0,0 between the feet. `tall` is the height of the hips: 120 for a grown-up, 70 for a child.
 * Hands and feet say where they are. `over` is drawn on the clothes, `held` over the arms.
 */
function person({ tall = 120, wide = 1, top = color.teal, stripes, legs = color.ink, shoes = color.coral, skin = '#F0B48C', skirt = false, hands = [[-78, -tall - 20], [78, -tall - 20]], feet = [[-26, 0], [26, 0]], lean = 0, tilt = 0, neck = [0, 0], big = 1, over = '', held = '', short = false, ...looks } = {}) {
  const body = tall * 0.55 + 92;
  const shoulder = -tall - body + 26;
  const w = 46 * wide;
  const trunk = skirt
    ? shape([[-w * 0.7, shoulder - 14], [0, shoulder - 22], [w * 0.7, shoulder - 14], [w * 1.1, shoulder + 50], [w * 1.5, -tall + 44, true], [0, -tall + 54], [-w * 1.5, -tall + 44, true], [-w * 1.1, shoulder + 50]], lit(top))
    : shape([[-w * 0.7, shoulder - 14], [0, shoulder - 22], [w * 0.7, shoulder - 14], [w * 1.12, shoulder + 40], [w * 1.2, -tall - 20], [w * 1.04, -tall + 14], [0, -tall + 20], [-w * 1.04, -tall + 14], [-w * 1.2, -tall - 20], [-w * 1.12, shoulder + 40]], lit(top));
  const leg = (side) => {
    const [x, y] = feet[side < 0 ? 0 : 1];
    const [hip, ankle] = [[side * w * 0.52, -tall + 4], [x, y - 16]];
    const knee = [(hip[0] + ankle[0]) / 2 + side * 5, (hip[1] + ankle[1]) / 2];
    return (short ? limb([knee, ankle], [24, 22], skin) + limb([hip, [(hip[0] + knee[0]) / 2, (hip[1] + knee[1]) / 2], knee], [40 * wide, 38 * wide, 40 * wide], legs, { tip: 0.2 }) : limb([hip, knee, ankle], [40 * wide, 34, 30], legs))
      + shape([[x - 20, y - 18], [x + 4, y - 26], [x + 28, y - 12], [x + 30, y + 2], [x - 18, y + 3], [x - 24, y - 8]], lit(shoes));
  };
  const arm = (side) => {
    const [x, y] = hands[side < 0 ? 0 : 1];
    const from = [side * w * 0.78, shoulder + 8];
    const elbow = [(from[0] + x) / 2 + side * 12, (from[1] + y) / 2 + 12];
    const cuff = short ? [(from[0] + elbow[0]) / 2 + (elbow[0] - from[0]) * 0.2, (from[1] + elbow[1]) / 2 + (elbow[1] - from[1]) * 0.2] : [x + (elbow[0] - x) * 0.22, y + (elbow[1] - y) * 0.22];
    return limb([from, elbow, [x, y]], [22, 20, 18], skin) + oval(x, y, 15, 15, lit(skin)) + limb(short ? [from, cuff] : [from, elbow, cuff], short ? [36, 38] : [34, 32, 30], darker(top, 0.08), { tip: short ? 0.2 : 0.5 });
  };
  const back = hands[0][0] < -w * 1.1;
  return at(0, 0, [paper(1, leg(-1), leg(1)), back ? paper(1, arm(-1)) : '', paper(1, stripes ? trunk + inside(trunk, Array.from({ length: 9 }, (_, i) => line([[-120, shoulder - 6 + i * 26], [0, shoulder + i * 26], [120, shoulder - 6 + i * 26]], stripes, 10))) : trunk, over),
    back ? '' : paper(1, arm(-1)), paper(1, arm(1)), held, at(neck[0], shoulder - 84 * big + neck[1], head({ skin, ...looks }), { turn: tilt, scale: big })], { turn: lean });
}

const apron = (x) => shape(`-30,-216! 30,-216! 36,-170 ${x},-146 ${x + 4},-66! 0,-54 ${-x - 4},-66! ${-x},-146 -36,-170`, lit(color.cream)) + line(`${-x},-140 0,-132 ${x},-140`, color.coral, 6) + shape('-22,-116! 22,-116! 18,-84 -18,-84!', lit(color.coral));

export const grandpa = (pose = {}) => person({ tall: 112, wide: 1.5, top: '#8DBFCF', legs: color.dusk, shoes: color.berry, skin: '#F3BE9A', locks: 'tufts', hex: '#F4EFE6', moustache: '#F4EFE6', nose: 15, over: apron(54), big: 1.06, ...pose });
export const nico = (pose = {}) => person({ tall: 66, wide: 0.82, top: color.cream, stripes: color.coral, legs: color.teal, short: true, shoes: color.honey, skin: '#E0A077', locks: 'mop', hex: '#3B2630', ...pose });
export const mum = (pose = {}) => person({ tall: 118, top: color.plum, skirt: true, legs: '#E0A077', shoes: color.honey, skin: '#E0A077', locks: 'bun', hex: '#3B2630', ...pose });
export const dad = (pose = {}) => person({ tall: 124, wide: 1.15, top: color.moss, legs: color.bark, shoes: color.ink, skin: '#F0B48C', locks: 'short', hex: '#A4562F', glasses: color.ink, ...pose });
export const baby = (pose = {}) => person({ tall: 30, wide: 0.8, top: color.butter, legs: color.butter, shoes: color.butter, skin: '#E8AC84', locks: 'none', big: 0.8, ...pose });

const cap = (hex, badge) => shape('-84,-40 -88,-84 -50,-120 10,-126 66,-110 90,-72 86,-42! 0,-62', lit(hex)) + shape('-30,-54! 90,-50! 122,-26 60,-30 0,-40!', lit(darker(hex, 0.3))) + oval(10, -86, 13, 13, badge);
export const postwoman = (pose = {}) => person({ tall: 120, top: color.sea, legs: color.ink, short: true, shoes: color.coral, skin: '#8A5640', locks: 'curls', hex: '#2D2027', on: cap(color.sea, color.honey), ...pose });
const scarf = (hex) => shape('-90,-24! -92,-72 -48,-106 0,-112 48,-106 92,-72 90,-24! 44,-58 -44,-58', lit(hex)) + [[-50, -76], [-14, -92], [26, -88], [62, -70]].map(([x, y]) => oval(x, y, 6, 6, color.cream)).join('') + shape('82,-40! 128,-58! 118,-30 130,-8! 84,-24!', lit(hex));
const dungarees = (hex, paint) => shape('-34,-202! -20,-202! -16,-170! 16,-170! 20,-202! 34,-202! 40,-150 54,-110! 50,-100! -50,-100! -54,-110! -40,-150', lit(hex)) + paint.map(([x, y, r, ink]) => oval(x, y, r, r * 0.8, ink)).join('');
export const painter = (pose = {}) => person({ tall: 120, top: color.cream, legs: '#5F86B5', shoes: color.bark, skin: '#F6CBAA', locks: 'long', hex: '#C8553A', on: scarf(color.honey), over: dungarees('#5F86B5', [[-14, -130, 8, color.coral], [20, -146, 6, color.butter], [26, -118, 7, color.mint]]), ...pose });

/** The children's team, from the goalkeeper with the large gloves to the smallest. */
const team = [
  { locks: 'short', hex: '#E8C069', skin: '#F6CBAA' }, { locks: 'curls', hex: '#2D2027', skin: '#7A4A38' }, { locks: 'tails', hex: '#3B2630', skin: '#E0A077' },
  { locks: 'mop', hex: '#A4562F', skin: '#F3BE9A' }, { locks: 'long', hex: '#2D2027', skin: '#E8B58E' }, { locks: 'bun', hex: '#5A3325', skin: '#A86E4E' },
];
export const player = (number, pose = {}) => person({ tall: 66, wide: 0.82, top: color.honey, legs: color.ink, short: true, shoes: color.coral, over: oval(0, -132, 15, 15, color.cream), ...team[number], ...pose });
