import { at, color, darker, face, fade, lighter, line, many, oval, shape } from '../../../scripts/books/kit.mjs';
import { along, limb } from '../../../scripts/books/limb.mjs';

export const soft = (hex) => fade(lighter(hex, 0.14), darker(hex, 0.16));

/** Lines from the right shoulder to the hand; the left arm takes the same ones mirrored. */
const poses = {
  down: '44,-150 66,-118 66,-80', out: '44,-150 82,-132 122,-128', up: '44,-152 84,-178 98,-226', high: '44,-154 72,-204 66,-262', hip: '44,-150 84,-116 50,-92', front: '44,-148 66,-112 34,-98',
  cheek: '44,-148 80,-140 62,-196', mouth: '44,-148 72,-136 34,-184', ear: '44,-150 90,-168 70,-226', forward: '40,-146 84,-124 136,-140',
};
const mirrored = (points) => points.trim().split(/\s+/).map((point) => point.split(',').map(Number)).map(([x, y]) => [-x, y]);

function arm(pose, side, sleeve, skin) {
  const line = poses[pose] ?? pose;
  const points = side < 0 && poses[pose] ? mirrored(line) : line;
  const { x, y, dx, dy } = along(points, 12)[12];
  return oval(x + dx * 7, y + dy * 7 + 2, 16, 15, darker(skin, 0.2)) + oval(x + dx * 7, y + dy * 7, 14.5, 13.5, lighter(skin, 0.1)) + limb(points, [34, 29, 26], soft(sleeve), { tip: 0.3 });
}

const boot = (x, hex) => shape([[x - 17, -30, true], [x + 17, -30, true], [x + 19, -12], [x + 24, 0], [x + 18, 4], [x - 18, 4], [x - 22, -4]], soft(hex));

/** Somebody who stands with the feet at 0,0, 300 high. Hair and clothes are drawn around the head (0,0 between the eyes) and the body. */
function person({ skin, sleeve, trousers, boots, hairBehind = '', hairFront = '', top, over = '', wide = 1 }, { mood = 'happy', look = [0, 0], arms = ['down', 'down'], legs = true, tilt = 0, hold = '' }) {
  const before = (pose) => ['cheek', 'mouth', 'ear'].includes(pose);
  const draw = (inFront) => arms.map((pose, i) => (before(pose) === inFront ? arm(pose, i === 0 ? -1 : 1, sleeve, skin) : '')).join('');
  const leg = (x) => limb([[x, -84], [x * 1.05, -50], [x * 1.1, -22]], [40, 36, 32], soft(trousers), { tip: 0.2 });
  return [
    at(0, -212, hairBehind, { turn: tilt }),
    legs ? leg(-22) + leg(22) + boot(-25, boots) + boot(25, boots) : '',
    shape([[-46 * wide, -166], [0, -176], [46 * wide, -166], [54 * wide, -118], [56 * wide, -66, true], [0, -60], [-56 * wide, -66, true], [-54 * wide, -118]], soft(top)), over,
    hold, draw(false),
    at(0, -212, [
      oval(-66, 8, 13, 16, skin) + oval(66, 8, 13, 16, skin) + oval(-66, 9, 6, 8, darker(skin, 0.14)) + oval(66, 9, 6, 8, darker(skin, 0.14)),
      shape('-66,-14 -50,-52 0,-64 50,-52 66,-14 60,28 34,52 0,58 -34,52 -60,28', fade(lighter(skin, 0.12), skin)),
      oval(look[0] * 5, 14 + look[1] * 4, 7, 5, darker(skin, 0.2)),
      face({ mood, look, size: 8.6, gap: 54, mouth: 32, width: 32, ink: '#2A1C24' }), hairFront,
    ].join(''), { turn: tilt }),
    draw(true),
  ].join('');
}

const curls = (places, hex) => places.map(([x, y, r]) => oval(x, y, r, r, hex)).join('');
const black = '#3A2730';
const shine = (places) => places.map(([x, y]) => line([[x - 9, y + 3], [x, y - 6], [x + 10, y]], '#6B4A52', 4, { opacity: 0.8 })).join('');

/** Tess keeps a pencil in her hair. */
export const tess = (more = {}) => person({
  skin: '#B5764E', sleeve: '#F4E7CF', trousers: color.coral, boots: color.honey, top: '#F4E7CF',
  hairBehind: curls([[-74, -16, 40], [74, -16, 40], [-86, 24, 32], [86, 24, 32], [-58, -62, 42], [58, -62, 42], [0, -86, 48], [-30, -80, 40], [30, -80, 40], [-66, 54, 24], [66, 54, 24], [0, -20, 70]], black)
    + shape('60,-120! 70,-126! 30,-56! 20,-60!', '#F5B63F') + shape('60,-120! 70,-126! 74,-140!', '#F4E7CF'),
  hairFront: curls([[-48, -40, 19], [-24, -52, 21], [4, -56, 20], [30, -50, 20], [52, -36, 17]], black) + limb('-70,-30 -44,-72 0,-86 44,-72 70,-30', [15, 17, 15], soft(color.teal)) + shine([[-50, -84], [8, -108], [56, -78], [-84, -24], [84, -8]]),
  over: many(4, (i) => line([[-52, -156 + i * 16], [0, -152 + i * 16], [52, -156 + i * 16]], color.teal, 5)) + shape('-32,-136! 32,-136! 36,-104! 55,-98! 57,-62! 0,-56 -57,-62! -55,-98! -36,-104!', soft(color.coral)) + line('-28,-134 -34,-166', color.coral, 10) + line('28,-134 34,-166', color.coral, 10) + oval(-27, -130, 5, 5, color.honey) + oval(27, -130, 5, 5, color.honey)
    + shape('-19,-116! 19,-116! 17,-90 0,-86 -17,-90', darker(color.coral, 0.14)) + line('-6,-112 -6,-130', '#8FA3B8', 4) + line('5,-112 7,-126', color.teal, 6),
}, more);

/** Tom comes from the other side of the line, in a raincoat. */
export const tom = (more = {}) => person({
  skin: '#F0C39A', sleeve: color.honey, trousers: color.sea, boots: color.coral, top: color.honey, wide: 1.12,
  hairBehind: shape('-76,30 -80,-30 -50,-80 0,-92 50,-80 80,-30 76,30 40,40 -40,40', '#7A4632'),
  hairFront: shape('-70,-4! -74,-42 -44,-78 4,-88 52,-74 74,-38 70,-2! 58,-26 40,-38 26,-26! 10,-40 -6,-28! -24,-42 -40,-26! -54,-30', soft('#8C5238')) + many(2, (i) => oval(-27 + i * 54, 0, 21, 20, '#FFFFFF', 0, { 'fill-opacity': 0.15, stroke: color.teal, 'stroke-width': 5 })) + line('-6,-2 6,-2', color.teal, 5) + many(6, (i) => oval((i < 3 ? -50 : 34) + (i % 3) * 8, 20 + (i % 2) * 6, 2, 2, '#C98358')),
  over: line('0,-172 0,-62', darker(color.honey, 0.22), 4) + many(3, (i) => oval(9, -148 + i * 30, 5, 5, color.teal)) + shape('-40,-170 0,-154 40,-170 46,-158 0,-138 -46,-158', soft(lighter(color.honey, 0.15))) + shape('-46,-96! -20,-98! -22,-76! -44,-74!', darker(color.honey, 0.12)) + shape('46,-96! 20,-98! 22,-76! 44,-74!', darker(color.honey, 0.12)),
}, more);

export const grandpa = (more = {}) => person({
  skin: '#A86B47', sleeve: color.sea, trousers: '#46507A', boots: '#46507A', top: color.sea, wide: 1.42,
  hairBehind: shape('-74,40 -80,-10 -60,-56 60,-56 80,-10 74,40', '#E9E4DC'),
  hairFront: shape('-62,16 -40,22! -20,18 0,26 20,18 40,22! 62,16 66,46 44,84 0,100 -44,84 -66,46', fade('#FFFFFF', '#D9D3CA')) + shape('-30,24 -10,16 0,22 10,16 30,24 16,34 0,30 -16,34', '#FFFFFF')
    + (more.mood === 'laugh' || more.mood === 'joy' ? shape('-15,40! 15,40! 8,54 0,57 -8,54', '#5B2333') : line('-12,44 0,49 12,44', '#8A6A5E', 4))
    + shape('-72,-22! -68,-62 -36,-92 8,-98 48,-86 70,-54 72,-22! 0,-34', soft('#46507A')) + limb('-74,-26 0,-40 74,-26', [20, 22, 20], soft('#5C689A')),
  over: many(4, (i) => line([[-70, -150 + i * 22], [0, -144 + i * 22], [70, -150 + i * 22]], lighter(color.sea, 0.55), 4, { opacity: 0.7 })),
}, more);
