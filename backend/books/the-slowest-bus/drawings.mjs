import {
  at, beam, birch, box, bush, butterfly, cloud, color, darker, fade, fir, flower, footing, glow, grass, house, inside, ladybird, land, lighter, line, many, moon, oval,
  paper, picture, puddle, rain, rug, shape, sky, star, stars, stone, streetLamp, sun, tree, tulip,
} from '../../../scripts/books/kit.mjs';
import { bear, bearHead, bus, busFront, cake, dogHead, dot, duckHead, friend, furs, rabbitHead, runner } from './cast.mjs';

const small = (head) => at(0, 6, head, { scale: 0.72 });

/** A road from one side to the other with its white dashes. */
const road = (y, tall, fill = '#8B8794') => paper(1, shape(`-60,${y}! 400,${y - 8} 860,${y + 4} 1340,${y - 4}! 1340,${y + tall}! 860,${y + tall + 6} 400,${y + tall - 4} -60,${y + tall}!`, fill))
  + many(9, (i) => line(`${i * 160 - 30},${y + tall * 0.56} ${i * 160 + 46},${y + tall * 0.56 - 1}`, color.cream, 8, { opacity: 0.8 }));

const busStop = paper(2, box(-6, -300, 12, 304, color.ink, { corner: 4 }) + oval(0, -318, 46, 46, color.cream) + oval(0, -318, 37, 37, color.teal) + shape('-24,-306! -24,-330 -18,-336 18,-336 24,-330 24,-306!', color.cream) + oval(-12, -304, 5, 5, color.cream) + oval(12, -304, 5, 5, color.cream));

const dust = (count = 4) => many(count, (i, random) => oval(-i * 46 + random(-8, 8), random(-22, -8), 24 - i * 4, 17 - i * 3, color.cream, 0, { opacity: 0.85 - i * 0.15 }), 7);
const speed = paper(1, [[0, 0, 110], [30, 44, 80], [-16, 88, 130]].map(([x, y, long]) => line(`${x},${y} ${x + long},${y - 2}`, color.cream, 8)).join(''));

const bunting = (points, seed = 0) => {
  const fills = [color.coral, color.honey, color.teal, color.cream, color.plum];
  const flags = points.slice(0, -1).flatMap(([x, y], i) => {
    const [toX, toY] = points[i + 1];
    return [0.15, 0.5, 0.85].map((part, k) => at(x + (toX - x) * part, y + (toY - y) * part, shape('-24,0! 24,0! 2,50!', fills[(i * 3 + k + seed) % 5])));
  });
  return paper(1, line(points, color.ink, 4) + flags.join(''));
};
const balloon = (fill, long = 190) => paper(1, line(`0,0 8,${long * 0.5} 0,${long}`, color.ink, 3)) + paper(2, shape('0,4! -40,-34 -38,-84 0,-108 38,-84 40,-34', fill) + oval(-14, -74, 8, 14, '#FFFFFF', 20, { opacity: 0.6 }) + shape('-8,10! 0,0! 8,10!', fill));

/** Dot's steering wheel and her view out of the bus. */
const wheelFromBehind = paper(2, line('-120,60 -112,-20 -50,-76 50,-76 112,-20 120,60', color.ink, 24) + line('-104,10 0,40 104,10', color.ink, 18) + oval(0, 40, 34, 30, color.honey));
const seat = (fill) => paper(2, shape('-74,0! -78,-130 -56,-176 0,-184 56,-176 78,-130 74,0!', fill) + shape('-56,-110 -50,-150 0,-158 50,-150 56,-110 0,-102', lighter(fill, 0.22)));

const gull = paper(1, line('-46,0 -26,-18 0,0', color.cream, 10) + line('0,0 28,-18 50,-2', color.cream, 10));

const sheep = paper(2, box(-26, -30, 10, 32, color.ink, { corner: 3 }) + box(18, -30, 10, 32, color.ink, { corner: 3 })) + paper(2, shape('-52,-34 -58,-62 -34,-80 -8,-90 20,-84 46,-74 54,-46 38,-24 0,-20 -36,-22', color.cream) + shape('42,-72 66,-80 82,-58 70,-40 50,-46', color.ink) + oval(66, -62, 3, 3, color.cream));

const confetti = (count, area, seed) => many(count, (i, random) => {
  const [x, y] = [random(area[0], area[2]), random(area[1], area[3])];
  return box(x, y, 15, 9, [color.coral, color.honey, color.teal, color.cream, color.rose][i % 5], { corner: 2, transform: `rotate(${random(0, 180).toFixed(0)} ${x.toFixed(0)} ${y.toFixed(0)})` });
}, seed);

export const cover = () => picture([
  `<rect width="800" height="1200" fill="${fade('#8FCBE0', '#FBF0D6')}"/>`,
  sun(660, 150, 62), cloud(170, 210, 230), cloud(610, 330, 150),
  land(640, '#BFDCC4', { width: 800, height: 1200, seed: 3, swing: 46 }), at(90, 700, fir(), { scale: 0.7 }), at(720, 690, house({ wall: color.cream, roof: color.teal, door: color.coral }), { scale: 0.62 }),
  land(730, color.leaf, { width: 800, height: 1200, seed: 6, swing: 20 }), at(40, 800, tree({ dots: color.coral })), at(770, 830, tree({ fill: color.pine })),
  paper(1, shape('300,744! 500,744! 700,960 900,1260! -100,1260! 100,960', '#8B8794')), [[790, 20, 7], [850, 34, 10]].map(([y, long, wide]) => line(`400,${y} 400,${y + long}`, color.cream, wide)),
  at(400, 1060, busFront({ dot: { mood: 'joy' }, top: at(0, 14, cake({ sway: 0.7, lit: true }), { scale: 0.92 }) }), { scale: 1.12 }),
  at(96, 1140, tulip(color.honey), { scale: 1.5 }), at(40, 1160, tulip(color.coral), { scale: 1.7 }), at(742, 1150, flower(color.cream), { scale: 1.6 }), at(700, 1172, grass(color.moss), { scale: 1.6 }),
  at(208, 1150, ladybird(), { scale: 1.8 }), at(660, 470, butterfly(color.coral), { scale: 0.9, turn: 12 }),
], { width: 800, height: 1200, light: 'day' });

export const pages = [
  // Dot and her bus.
  () => picture([
    sky('morning'), cloud(230, 130, 230, '#FFF8EC'), cloud(1110, 90, 160, '#FFF8EC'),
    land(480, '#CFDDBB', { seed: 2, swing: 44 }),
    at(140, 620, house({ wall: color.cream, roof: color.teal, door: color.coral }), { scale: 0.9 }), at(420, 612, house({ wall: color.peach, roof: color.plum, door: color.honey, tall: 230 }), { scale: 0.82 }), at(1180, 610, house({ wall: color.butter, roof: color.sea, door: color.coral }), { scale: 0.9 }), at(700, 606, tree({ dots: color.rose }), { scale: 0.8 }),
    land(620, color.leaf, { seed: 4, swing: 8 }), road(700, 300),
    at(800, 790, bus({ dot: false }), { scale: 1.08 }),
    at(330, 900, dot({ mood: 'happy', look: [0.15, 0] }), { scale: 1.42 }),
    at(1210, 930, ladybird(), { scale: 1.6 }),
  ], { light: 'morning' }),

  // Everyone rides, and even a ladybird is faster.
  () => picture([
    sky('day'), sun(1120, 120, 50), cloud(280, 110, 220), cloud(720, 70, 150),
    land(430, color.mint, { seed: 3, swing: 40 }),
    [[90, color.butter, color.coral, color.teal], [340, color.peach, color.sea, color.plum], [590, color.cream, color.plum, color.honey], [840, color.mint, color.honey, color.coral], [1090, color.peach, color.teal, color.plum]].map(([x, wall, roof, door], i) => at(x, 560, house({ wall, roof, door, tall: 190 + (i % 2) * 46 }), { scale: 0.82 })),
    at(1240, 570, tree({ fill: color.moss }), { scale: 0.9 }), at(212, 566, bush({ dots: color.cream }), { scale: 0.5 }), at(716, 566, bush({ dots: color.coral }), { scale: 0.5 }),
    paper(1, box(-40, 556, 1360, 46, '#D9CDB9', { corner: 2 })), road(596, 290), land(850, color.moss, { seed: 5, swing: 8 }),
    at(560, 768, bus({ dot: { mood: 'joy' }, riders: [rabbitHead({ mood: 'calm', look: [1, 0] }), dogHead({ mood: 'thinking' }), duckHead({ mood: 'calm', look: [1, 0] })].map(small) })),
    at(1090, 790, [paper(1, line('-150,-30 -60,-34', color.cream, 7) + line('-130,-10 -50,-12', color.cream, 7)), at(0, 0, ladybird(), { scale: 2.2 })]),
    many(9, (i) => at(60 + i * 146, 930, i % 2 ? tulip([color.coral, color.honey, color.rose][i % 3]) : flower(color.cream), { scale: 1.2 })),
  ], { light: 'day' }),

  // Rabbit hops off.
  () => picture([
    sky('day'), cloud(1000, 100, 240), land(380, '#C6DFC9', { seed: 5, swing: 44 }), at(980, 470, tree({ fill: color.moss }), { scale: 0.8 }), at(1170, 480, fir(), { scale: 0.8 }),
    land(470, color.leaf, { seed: 2, swing: 18 }), road(540, 150),
    at(290, 650, bus({ dot: { mood: 'worried', look: [1, 0.4] }, riders: [undefined, dogHead({ mood: 'thinking' }), duckHead({ mood: 'surprised', look: [1, 0] })].map((head) => head && small(head)) }), { scale: 0.82 }),
    land(720, color.moss, { seed: 7, swing: 16 }),
    paper(1, ['330,800 400,700 480,800', '500,810 580,700 660,812'].map((points) => line(points, color.cream, 8, { 'stroke-dasharray': '2 22' })).join('')),
    footing(930, 880, 330, 0.32), at(900, 800, runner(rabbitHead({ mood: 'proud', ears: -34 }), { fill: furs.rabbit, wear: color.honey, tail: paper(2, oval(-116, -116, 29, 28, '#FFFFFF')), legs: [[-150, -26], [138, -62]] }), { scale: 1.72, turn: -13 }),
    many(5, (i) => at(40 + i * 100, 940 - (i % 2) * 16, tulip([color.coral, color.honey, color.cream][i % 3]), { scale: 1.35 })), at(1200, 930, tulip(color.rose), { scale: 1.5 }),
    at(620, 934, ladybird(), { scale: 1.4 }),
  ], { light: 'day' }),

  // Dog runs over the bridge.
  () => picture([
    `<rect width="1280" height="960" fill="${fade('#F6CF9B', '#FCF0D5')}"/>`, sun(240, 170, 56), cloud(900, 120, 220, '#FFF9EE'),
    land(440, '#E3C58F', { seed: 4, swing: 52 }), at(120, 540, birch({ leaves: color.honey }), { scale: 0.9 }), at(1180, 540, tree({ fill: color.honey }), { scale: 1 }), at(1010, 530, tree({ fill: color.clay }), { scale: 0.75 }),
    paper(2, shape('-60,640! 640,620 1340,640! 1340,1020! -60,1020!', fade('#7FB9C6', '#33798F'))), many(7, (i, random) => { const [x, y] = [random(40, 1150), 800 + i * 22]; return line(`${x},${y} ${x + 50},${y - 6} ${x + 100},${y}`, '#FFFFFF', 5, { opacity: 0.45 }); }, 3),
    paper(3, shape('-60,560! 640,500 1340,560! 1340,1010! 1150,1010! 1080,900 920,850 760,900 690,1010! 590,1010! 520,900 360,850 200,900 130,1010! -60,1010!', '#B9A58F')
      + many(18, (i, random) => {
        const x = i * 76 - 30 + random(-12, 12);
        const overArch = Math.min(Math.abs(x - 335), Math.abs(x - 895)) < 210;
        return box(x, 786 + (i % 2 && !overArch ? 76 : 0) + Math.abs(i - 8.5) * 5, 50, 24, '#A08B76', { corner: 7, opacity: 0.7 });
      }, 5)),
    paper(1, shape('-60,580! 640,516 1340,580! 1340,806! 640,744 -60,806!', '#8B8794') + many(8, (i) => { const [x, y] = [30 + i * 166, 640 + ((i * 166 - 560) / 640) ** 2 * 42]; return line(`${x},${y} ${x + 70},${y}`, color.cream, 8, { opacity: 0.8 }); })),
    at(262, 640, bus({ dot: { mood: 'worried', look: [1, 0.2] }, riders: [undefined, undefined, duckHead({ mood: 'thinking' })].map((head) => head && small(head)) }), { scale: 0.76, turn: -4 }),
    footing(900, 716, 420, 0.36), at(620, 712, dust(4), { scale: 1.5 }), at(560, 500, speed, { scale: 1.1 }),
    at(890, 722, runner(dogHead({ mood: 'joy', ears: 46 }), { fill: furs.dog, wear: color.teal, tail: paper(2, line('-98,-120 -140,-150 -152,-196', furs.dog, 24)), legs: [[-164, -30], [158, -40]] }), { scale: 1.62, turn: -3 }),
    paper(2, shape('-60,788! 640,726 1340,788! 1340,826! 640,764 -60,826!', '#D8C8B4')),
    at(1196, 776, ladybird(), { scale: 1.4, turn: 4 }), at(400, 945, paper(1, shape('-30,0 0,-16 30,0 0,12', color.coral)), { turn: 20 }), at(900, 930, paper(1, shape('-26,0 0,-14 26,0 0,11', color.honey)), { turn: -30 }),
  ], { light: 'evening' }),

  // Dot alone in her empty bus, Duck outside in the rain.
  () => picture([
    `<rect width="1280" height="960" fill="${fade('#D9634A', '#A8452F')}"/>`,
    [[70, 470], [590, 600]].map(([x, width], i) => {
      const outline = `<rect x="${x}" y="90" width="${width}" height="440" rx="46"/>`;
      return paper(2, outline.replace('/>', ` fill="${color.cream}" stroke="${color.cream}" stroke-width="34"/>`) + inside(outline, [
        `<rect x="${x}" y="80" width="${width}" height="470" fill="${fade('#8FA3B0', '#D3DDDC')}"/>`, i === 0 ? at(300, 540, fir({ fill: '#6C8C88' }), { scale: 0.9 }) : '', at(x + width - 120, 545, tree({ fill: '#7C9A90' }), { scale: 0.8 }),
        land(490, '#8FAA94', { seed: 3 + i, swing: 14 }),
        i === 0 ? at(270, 290, [paper(2, shape('-40,-6! -120,-74 -150,-30 -110,14 -50,30!', furs.duck)), paper(2, shape('40,-6! 120,-74 150,-30 110,14 50,30!', furs.duck)), paper(2, shape('-52,-10 -40,58 0,76 40,58 52,-10 0,-30', furs.duck) + line('-16,70 -20,94', color.coral, 8) + line('16,70 20,94', color.coral, 8)), at(0, -58, duckHead({ mood: 'proud' }), { scale: 0.78 })], { scale: 0.98, turn: -10 }) : '',
        rain(60, { width: 1280, height: 560, seed: 8 + i }),
      ]));
    }),
    at(150, 850, seat(color.teal), { scale: 1.5 }), at(420, 860, seat(color.teal), { scale: 1.5 }),
    paper(2, line('560,0 560,960', color.honey, 20)),
    at(880, 1010, dot({ mood: 'sad', look: [-0.3, 0.6] }), { scale: 2.0 }),
    at(1130, 900, wheelFromBehind, { scale: 1.55, turn: -8 }),
    paper(3, shape('-40,910! 640,890 1320,906! 1320,1000! -40,1000!', '#5A2B33')),
    at(420, 596, ladybird(), { scale: 1.3 }),
  ], { light: 'grey' }),

  // Bear and the cake.
  () => picture([
    sky('grey'), `<rect width="1280" height="620" fill="${fade('#A9D6E5', '#FBF3DD')}" opacity=".6"/>`, cloud(240, 120, 260),
    paper(1, [[color.rose, 0], [color.honey, 22], [color.leaf, 44], [color.sea, 66]].map(([fill, inner]) => line(`${700 + inner},560 ${840 + inner * 0.4},${190 + inner * 0.9} 1090,${70 + inner} ${1340 - inner * 0.4},${190 + inner * 0.9}`, fill, 22, { opacity: 0.55 })).join('')),
    land(470, '#C4DCC6', { seed: 6, swing: 36 }), at(70, 590, tree({ fill: color.moss }), { scale: 0.9 }), land(560, color.leaf, { seed: 3, swing: 12 }), road(640, 300),
    at(1010, 790, bus({ dot: { mood: 'surprised', look: [-1, -0.3] } }), { scale: 1.06, flip: true }),
    at(90, 760, busStop, { scale: 1.5 }),
    at(380, 900, bear({ mood: 'worried', look: [1, 0.2], hands: [[-34, -92], [196, -98]], bend: [46, -16], held: at(100, -74, cake({ sway: 1.3 }), { scale: 0.96 }) }), { scale: 1.5 }),
    at(760, 920, puddle(260), { scale: 1 }), at(1140, 905, puddle(180)), at(980, 934, ladybird(), { scale: 1.5 }),
  ], { light: 'day' }),

  // Up the hill, wibble, wobble.
  () => picture([
    sky('day'), sun(180, 150, 54), cloud(880, 230, 200), cloud(1130, 90, 170),
    land(560, '#BFDCC4', { seed: 8, swing: 60 }), at(90, 640, fir(), { scale: 0.6 }), at(190, 650, fir(), { scale: 0.5 }),
    paper(3, shape('-60,930! 200,880 640,720 1000,560 1340,470! 1340,1020! -60,1020!', color.leaf)),
    paper(1, shape('-60,946! 200,896 640,736 1000,576 1340,486! 1340,590! 1010,676 660,832 220,990 -60,1020!', '#8B8794')),
    many(8, (i) => { const x = 20 + i * 170; const y = 950 - i * 64 - (i > 1 && i < 6 ? 8 : 0); return line(`${x},${y + 18} ${x + 66},${y - 8}`, color.cream, 8, { opacity: 0.8 }); }),
    at(620, 800, bus({ dot: { mood: 'thinking', look: [1, -0.2] }, top: [
      at(-212, -46, bearHead({ mood: 'worried', look: [1, 0] }), { scale: 1.08, turn: 12 }), at(66, 6, cake({ sway: -2.3 }), { scale: 0.94 }),
      paper(2, line('-150,70 -96,16 -40,-50', '#8A5A3F', 50)),
    ] }), { scale: 0.96, turn: -21 }),
    at(650, 130, gull, { turn: -8 }), at(760, 90, gull, { scale: 0.75, turn: 6 }),
    at(1130, 524, sheep, { scale: 1.1, turn: -16 }), at(1010, 900, sheep, { scale: 1.6 }), at(1200, 880, flower(color.cream), { scale: 1.3 }), at(800, 940, tulip(color.coral), { scale: 1.3 }), at(1130, 940, bush({ dots: color.honey }), { scale: 0.8 }),
    at(250, 888, ladybird(), { scale: 1.5, turn: -20 }),
  ], { light: 'day' }),

  // The party waits. Through the window comes something red.
  () => picture([
    `<rect width="1280" height="760" fill="${fade('#FDF0D2', '#F3CFA0')}"/>`, many(90, (i) => at((i % 15) * 92 + (Math.floor(i / 15) % 2) * 46, Math.floor(i / 15) * 110 + 40, oval(0, 0, 7, 7, '#E9B98A', 0, { opacity: 0.7 }))),
    paper(1, box(-40, 690, 1360, 320, fade(color.clay, darker(color.clay, 0.2)), { corner: 2 })), paper(1, box(-40, 668, 1360, 28, color.cream, { corner: 3 })),
    (() => {
      const outline = '<rect x="610" y="110" width="420" height="330" rx="20"/>';
      return paper(2, outline.replace('/>', ` fill="${color.cream}" stroke="${color.cream}" stroke-width="34"/>`) + inside(outline, [
        `<rect x="600" y="100" width="440" height="360" fill="${fade('#F0A97C', '#FDE8C0')}"/>`, oval(960, 180, 30, 30, '#FFF3CF'), land(390, '#9DB383', { seed: 3, swing: 20 }), paper(1, shape('590,450! 740,404 1060,372! 1060,400! 760,430 680,470!', '#8B8794')),
        at(810, 412, bus({ top: [at(40, 6, cake({ sway: 0.8 }), { scale: 0.8 }), at(-200, -30, bearHead({}), { scale: 1 })] }), { scale: 0.37, turn: -5 }),
      ]) + box(582, 448, 476, 30, darker(color.cream, 0.08), { corner: 6 }));
    })(),
    bunting([[-20, 60], [220, 120], [420, 70]]), bunting([[1050, 60], [1180, 96], [1310, 50]], 2),
    at(1150, 330, balloon(color.coral)), at(1206, 280, balloon(color.teal, 240)), at(312, 330, balloon(color.honey, 296)),
    at(640, 800, rug(1150, color.teal)),
    at(480, 860, bear({ grandma: true, mood: 'calm', hands: [[-70, -120], [70, -120]] }), { scale: 1.18 }),
    at(172, 850, friend(rabbitHead({ mood: 'surprised', look: [1, 0.3] }), { fill: furs.rabbit, wear: color.honey, hands: [[-92, -150], [92, -150]], bend: [-16, 16] }), { scale: 1.55 }),
    at(1080, 850, friend(dogHead({ mood: 'worried', look: [-1, 0.4] }), { fill: furs.dog, wear: color.teal }), { scale: 1.55 }),
    paper(3, box(330, 806, 620, 40, '#A66B48', { corner: 14 }) + box(380, 846, 32, 140, color.bark, { corner: 5 }) + box(868, 846, 32, 140, color.bark, { corner: 5 })), paper(2, shape('400,800! 880,800! 890,872! 810,886 720,868 640,888 550,868 470,886 390,872!', color.cream)),
    at(690, 800, paper(2, oval(0, 0, 138, 17, '#B9D3D2') + oval(0, -5, 118, 10, '#DDEBEA'))),
    at(890, 792, friend(duckHead({ mood: 'thinking', look: [-1, 0.5] }), { fill: furs.duck, wear: color.coral }), { scale: 0.9 }),
    at(430, 796, [paper(1, shape('-22,0! -28,-50! 28,-50! 22,0!', color.coral))]), at(492, 796, [paper(1, shape('-22,0! -28,-50! 28,-50! 22,0!', color.honey))]),
    at(760, 794, ladybird(), { scale: 1.2 }),
  ], { light: 'evening' }),

  // The cake arrives.
  () => picture([
    sky('evening'), stars(12, { height: 200, seed: 31 }), land(420, '#8E7B9E', { seed: 2, swing: 40 }), land(520, '#7E9468', { seed: 6, swing: 14 }),
    at(1090, 700, house({ wall: color.butter, roof: color.coral, lit: true }), { scale: 1.75 }), at(40, 640, tree({ fill: color.pine }), { scale: 1.3 }),
    bunting([[150, 250], [420, 330], [700, 250], [900, 290]], 1), land(690, '#6F8A56', { seed: 4, swing: 8 }),
    at(170, 800, bus({ dot: { mood: 'laugh' }, night: true }), { scale: 0.98 }),
    at(1106, 870, bear({ grandma: true, mood: 'joy', look: [-1, 0], hands: [[-132, -210], [132, -210]], bend: [-22, 22] }), { scale: 1.3 }),
    at(606, 874, bear({ mood: 'laugh', look: [1, 0], hands: [[-134, -214], [128, -120]], bend: [-22, -26] }), { scale: 1.28 }),
    glow(840, 470, 260, '#FFDC85', 0.5),
    at(838, 905, [footing(0, 4, 330), paper(2, shape('-132,4 -120,-84! 120,-84! 132,4 0,14', color.bark) + oval(0, -84, 121, 20, color.clay) + oval(0, -84, 80, 12, lighter(color.clay, 0.2)))]),
    at(838, 822, cake({ lit: true }), { scale: 1.16 }),
    at(266, 935, friend(rabbitHead({ mood: 'laugh' }), { fill: furs.rabbit, wear: color.honey, hands: [[-84, -186], [84, -186]], bend: [-12, 12] }), { scale: 1.12 }),
    at(90, 945, friend(dogHead({ mood: 'laugh' }), { fill: furs.dog, wear: color.teal, hands: [[-84, -176], [84, -176]], bend: [-12, 12] }), { scale: 1.12 }),
    at(1034, 948, friend(duckHead({ mood: 'laugh' }), { fill: furs.duck, wear: color.coral, hands: [[-80, -176], [80, -176]], bend: [-12, 12] }), { scale: 0.9 }),
    confetti(70, [30, 30, 1250, 400], 5), at(440, 935, ladybird(), { scale: 1.5 }),
  ], { light: 'evening' }),

  // Home under the stars.
  () => picture([
    `<rect width="1280" height="960" fill="${fade('#171D40', '#5A5F9C')}"/>`,
    paper(1, shape('-60,420 300,250 700,170 1340,-60! 1340,90! 760,290 340,400 -60,560!', '#6F78B8', { opacity: 0.3 })), stars(110, { height: 600, seed: 17 }), stars(50, { height: 420, seed: 5 }),
    moon(1080, 150, 66, 0.42), [[250, 130, 17], [600, 90, 14], [470, 270, 12], [860, 250, 16], [120, 330, 12]].map(([x, y, r]) => glow(x, y, r * 5, '#FFF0BF', 0.6) + star(x, y, r)),
    paper(1, line('700,60 800,96 900,140', '#FFF0BF', 5, { opacity: 0.7 }) + star(908, 144, 13)),
    land(640, '#3C4479', { seed: 4, swing: 44 }), at(150, 690, fir({ fill: '#2B3C5E', trunk: '#232B4A' }), { scale: 0.8 }), at(1150, 700, house({ wall: '#6B6FA5', roof: '#A65450', lit: true }), { scale: 0.62 }), at(250, 700, fir({ fill: '#2B3C5E', trunk: '#232B4A' }), { scale: 0.6 }),
    land(760, '#2C3A5A', { seed: 9, swing: 10 }), road(800, 110, '#4A4C70'),
    at(560, 876, bus({ dot: { mood: 'happy', look: [0.6, -0.4] }, night: true, riders: [rabbitHead({ mood: 'joy', look: [0, -1] }), dogHead({ mood: 'joy', look: [0.4, -1] }), bearHead({ mood: 'happy', look: [0, -1] })].map(small), top: [
      at(-120, 8, friend(duckHead({ mood: 'joy', look: [0.5, -1] }), { fill: furs.duck, wear: color.coral, hands: [[-60, -70], [92, -178]], bend: [14, 14] }), { scale: 0.72 }), at(120, -4, ladybird(), { scale: 1.7 }),
    ] }), { scale: 1.02 }),
    beam('930,690! 1340,620! 1340,900! 930,730!', '#FFE3A0', 0.5),
    at(1180, 960, grass('#24304C'), { scale: 2.4 }), at(70, 965, grass('#24304C', 4), { scale: 2.6 }), at(330, 950, stone('#3E4466', 90)), at(60, 880, streetLamp({ lit: true }), { scale: 0.95 }),
  ], { light: 'night' }),
];
