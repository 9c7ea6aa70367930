import { chance, color, darker, fade, inside, lighter, line, many, oval, shape } from '../../../scripts/books/paper.mjs';
import { limb } from '../../../scripts/books/limb.mjs';
import { eyes, lips, soft } from './looks.mjs';

const fur = '#F6D9B0';
const paw = '#D9A573';

const nearArms = {
  hat: '-34,-78 -82,-100 -60,-156', give: '-30,-76 0,-54 74,-72',
  down: '-34,-74 -50,-52 -48,-34', up: '-34,-78 -64,-98 -74,-132', hip: '-34,-74 -62,-62 -38,-46', belly: '-34,-72 -44,-48 -10,-46',
  front: '-30,-74 -12,-50 42,-62', cheek: '-34,-74 -46,-66 -20,-96', push: '-30,-76 4,-62 78,-84',
};
const farArms = {
  reach: '40,-66 82,-72 122,-108',
  down: '38,-72 52,-54 50,-36', up: '40,-70 86,-82 108,-136', front: '36,-74 62,-66 94,-76', hat: '40,-78 82,-108 60,-168',
  belly: '38,-70 46,-48 18,-44', push: '34,-74 66,-80 100,-96', cheek: '38,-72 66,-70 58,-98',
};

const stripes = (place) => many(6, (i) => line(place(i), color.coral, 4.8));
const sock = (x, outline, sitting) => inside(shape(outline, '#FFF6E6'), shape(outline, '#FFF6E6'),
  stripes((i) => (sitting ? `${x - 8 + i * 11},-48 ${x - 2 + i * 11},-26 ${x - 8 + i * 11},0` : `${x - 20},${-34 + i * 9} ${x + 4},${-31 + i * 9} ${x + 34},${-34 + i * 10}`)));

function foot(x, wearsSock, sitting, hex) {
  const outline = sitting
    ? [[x - 12, -26], [x + 8, -32], [x + 30, -32], [x + 42, -20], [x + 32, -8], [x + 4, -6], [x - 12, -14]]
    : [[x - 14, -34 + (wearsSock ? 0 : 8)], [x + 11, -34 + (wearsSock ? 0 : 8)], [x + 13, -16], [x + 30, -11], [x + 30, 1], [x + 6, 3], [x - 14, 1]];
  return wearsSock ? sock(x, outline, sitting) : shape(outline, soft(hex));
}

function coat(hex) {
  const random = chance(23);
  const edge = [];
  const spikes = 30;
  const point = (angle, reach) => [-8 + Math.cos(angle) * (66 + reach), -92 + Math.sin(angle) * (82 + reach), true];
  for (let i = 0; i <= spikes; i++) {
    const angle = ((118 + (264 * i) / spikes) * Math.PI) / 180;
    edge.push(point(angle, 0));
    if (i < spikes) edge.push(point(angle + 0.095, random(12, 24)));
  }
  const hairs = (stroke, width) => many(56, (i, next) => {
    const [row, at] = [Math.floor(i / 14), i % 14];
    const angle = ((146 + at * 15.5 + row * 6 + next(0, 5)) * Math.PI) / 180;
    const [x, y] = [-8 + Math.cos(angle) * 66 * (0.94 - row * 0.15), -92 + Math.sin(angle) * 82 * (0.94 - row * 0.15)];
    const long = next(11, 18);
    return line([[x, y], [x + Math.cos(angle + 0.12) * long, y + Math.sin(angle + 0.12) * long]], stroke, width);
  }, 8);
  return shape([...edge, [44, -60], [36, -16], [0, -8], [-30, -12]], fade(hex, darker(hex, 0.3))) + hairs(lighter(hex, 0.28), 3.4) + hairs(lighter(hex, 0.6), 1);
}

const steam = (x, y) => line(`${x},${y} ${x - 7},${y - 12} ${x + 3},${y - 24} ${x - 4},${y - 38}`, '#FFFFFF', 4, { opacity: 0.6 });
const pancakeRim = () => shape('-58,-156 -30,-168 10,-170 50,-166 66,-154 58,-145 42,-150 26,-141 2,-149 -18,-140 -36,-148 -54,-145', fade('#F6CC74', '#E0A044'))
  + line('-52,-150 -6,-158 58,-152', '#C97F34', 2.6, { opacity: 0.5 });

const hats = {
  bobble: () => shape('-44,-158 -37,-192 -4,-212 30,-204 46,-178 48,-160 0,-152', fade(lighter(color.coral, 0.12), darker(color.coral, 0.16)))
    + many(4, (i) => line([[-24 + i * 18, -200 + Math.abs(i - 1.6) * 5], [-29 + i * 20, -162]], '#BF4029', 2.8, { opacity: 0.5 }))
    + limb('-50,-160 0,-153 52,-161', [18, 20, 18], fade('#FF9A80', '#EC6A4E'))
    + many(8, (i) => line([[-42 + i * 12, -165 + (i > 1 && i < 6 ? 4 : 0)], [-41 + i * 12, -153 + (i > 1 && i < 6 ? 3 : 0)]], '#C9492F', 2.2, { opacity: 0.5 }))
    + oval(0, -219, 17, 16, fade('#FFFFFF', '#EBD9C2')),
  night: (hex) => shape('-46,-156 -40,-190 -14,-206 20,-206 -26,-214 -66,-196 -84,-158 -76,-150 -66,-168 -50,-182 -30,-186 46,-158 0,-150', hex) + shape('-46,-156 -38,-188 -4,-206 30,-200 46,-160 0,-150', soft(hex))
    + limb('-48,-158 0,-151 50,-159', [13, 15, 13], '#FFF6E6') + oval(-80, -148, 11, 11, fade('#FFFFFF', '#EBD9C2')),
  kerchief: (hex) => shape('-48,-146 -44,-188 -10,-208 28,-202 46,-168 40,-158 10,-172 -24,-164', soft(hex)) + many(5, (i) => oval(-34 + i * 15, -182 - Math.sin(i) * 6, 3, 3, '#FFF6E6')) + shape('-44,-150 -66,-140 -62,-126 -46,-136', darker(hex, 0.12)),
  none: () => '',
};

/**
 * A hedgehog whose feet stand at 0,0 and who looks to the right, 230 high with a hat. Ned is the one in the
 * bobble hat and a single striped sock. `arms` names two poses or gives two lines from shoulder to paw.
 */
export function hedgehog({ mood = 'calm', mouth = mood, look = [0.6, 0], arms = ['down', 'down'], hat = 'bobble', hatColor = color.teal, pancake = false, scarf = color.teal, socks = [true, false], sitting = false, coatColor = '#5E3D35', glasses = false, legs = true } = {}) {
  const arm = (pose, poses, hex) => limb(poses[pose] ?? pose, [22, 19, 18], soft(hex));
  return [
    arm(arms[1], farArms, '#C4925F'),
    coat(coatColor),
    shape('-24,-84 8,-90 44,-80 54,-50 46,-18 12,-7 -18,-12 -32,-44', fade('#F4D3A4', '#DFAF78')),
    legs ? foot(sitting ? 24 : -24, socks[1], sitting, '#CB9863') + foot(14, socks[0], sitting, paw) : '',
    oval(-31, -157, 14, 15, soft('#A87452')) + oval(-29, -155, 8, 9, '#E9A98B'),
    shape('-24,-150 -6,-163 12,-156 32,-161 50,-147 58,-128 80,-118 87,-108 78,-99 56,-94 46,-76 10,-72 -20,-82 -34,-112', fade(lighter(fur, 0.3), fur)),
    oval(-4, -105, 13, 8.5, color.coral, 0, { opacity: 0.32 }) + oval(52, -105, 8, 6, color.coral, 0, { opacity: 0.24 }),
    eyes([8, -124], [40, -127], 7.4, mood, look),
    glasses ? many(2, (i) => oval(8 + i * 32, -124 - i * 3, 15, 15, '#FFFFFF', 0, { 'fill-opacity': 0.22, stroke: '#8A5A2E', 'stroke-width': 3 })) + line('22,-126 26,-127', '#8A5A2E', 3) : '',
    oval(86, -110, 9.5, 8.2, '#2B1D28') + oval(84, -113.5, 3, 2, '#FFFFFF', 0, { opacity: 0.8 }),
    scarf ? limb('-36,-80 0,-66 34,-66 56,-78', [19, 22, 22, 17], soft(scarf)) + limb('-22,-76 -34,-54 -30,-30', [18, 17, 20], soft(lighter(scarf, 0.08)), { tip: 0.2 }) + line('-40,-44 -23,-42', color.honey, 3) : '',
    lips(46, -97, 9, mouth),
    arm(arms[0], nearArms, paw),
    pancake ? pancakeRim() + steam(-50, -168) + steam(62, -170) : '',
    hats[hat](hatColor),
  ].join('');
}
