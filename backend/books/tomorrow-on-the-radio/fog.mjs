import { at, box, cloud, color, fade, footing, glow, inside, line, many, oval, paper, picture, shape, shelf, star, sun } from '../../../scripts/books/kit.mjs';
import { letters } from '../../../scripts/books/letters.mjs';
import { limb } from '../../../scripts/books/limb.mjs';
import { inTheBoat } from './answers.mjs';
import { goat, goatHead } from './goat.mjs';
import { blueBoat, buoys, crab, farIsland, fishingBoat, gull, palm, sea } from './island.mjs';
import { grandpa, soft, tess } from './people.mjs';
import { greenRadio, microphone, radio, waves } from './radio.mjs';

const screwdriver = () => line('-48,0 -4,0', color.coral, 17) + line('-40,-4 -12,-4', '#FF9A80', 4) + line('0,0 52,0', '#B9C7D6', 7) + shape('48,-5! 66,-7! 66,7! 48,5!', '#B9C7D6');

/** Tess on her tummy in the sand, with her boots in the air. */
const lyingTess = () => [
  paper(2, ...[-1, 1].map((side) => limb([[side * 34, -170], [side * 40, -262], [side * (side > 0 ? 62 : 30), -318]], [48, 40, 34], soft(color.coral)) + at(side > 0 ? 66 : -30, -328, shape('-20,22! 20,22! 24,-8 22,-30 -6,-34 -24,-24', soft(color.honey)), { turn: side * 14 }))),
  paper(3, inside('<rect x="-170" y="-420" width="340" height="392"/>', at(0, 108, tess({ mood: 'joy', look: [0.9, 0.2], legs: false, tilt: 6 })))),
  paper(2, limb('-128,-60 -96,-26 -20,-20 24,-22', [36, 34, 30, 26], soft('#F4E7CF')), limb('132,-60 104,-22 40,-8 -16,-8', [36, 34, 30, 26], soft('#F4E7CF')), ...[0, 1, 2].map((i) => line([[-92 + i * 30, -44 + i * 4], [-100 + i * 32, -12]], color.teal, 5) + line([[96 - i * 30, -36 + i * 6], [102 - i * 30, -4 + i * 3]], color.teal, 5)), oval(-28, -8, 15, 14, '#C08A60')),
].join('');

export function blueBoatMorning() {
  return picture([
    `<rect width="1280" height="960" fill="${fade('#F7B98F', '#FFF0CC')}"/>`, sun(1090, 250, 60, '#FFC36B'), cloud(250, 130, 240, '#FFE1CF', 1), cloud(700, 90, 200, '#FFE9D6', 1),
    paper(1, at(210, 352, farIsland('#B79AB4'), { scale: 0.8 })), sea(350, '#F3D3AC', '#4FA9B8', { shine: '#FFF6DC', height: 560 }), buoys([470, 354], [380, 560], 7),
    paper(2, shape('-60,500! 240,476 700,500 1340,470! 1340,1000! -60,1000!', fade('#F9E6BC', '#DDB67E'))), many(26, (i, random) => oval(random(0, 1280), random(560, 950), random(3, 8), random(2, 4), i % 2 ? '#CFA36C' : '#FFF4DA', 0, { opacity: 0.7 }), 5),
    at(1190, 560, palm(), { scale: 1.15 }), at(700, 536, paper(2, goat({ mood: 'calm', head: [118, -108], turn: 24, eats: limb('60,50 84,60 92,82', [9, 12, 6], '#6F9A55') })), { scale: 0.8, flip: true }),
    footing(820, 850, 860, 0.42),
    at(830, 800, [shape('-196,30! -140,-30 0,-44 140,-30 196,30! 100,44 -100,44', '#5A3E4A'), at(0, -4, blueBoat())].join(''), { scale: 1.95, turn: -5 }),
    shape('510,842! 640,780 830,760 1020,776 1160,826! 1000,868 820,876 640,872', '#4A3444'),
    paper(1, at(1168, 852, shape('-44,10! -48,-30 -14,-54 30,-44 48,-10 44,12!', soft('#A8A39B')))),
    glow(770, 830, 170, '#FFF0B8', 0.8), at(770, 838, screwdriver(), { scale: 1.5, turn: -12 }), star(838, 786, 13, '#FFFFFF'), star(716, 800, 8, '#FFFFFF'),
    at(920, 866, crab(), { scale: 1.1 }),
    footing(268, 922, 560, 0.4), at(262, 930, lyingTess(), { scale: 1.72 }),
    gull(560, 220, 1), gull(640, 180, 0.7),
  ], { light: 'morning' });
}

const egg = (x, y, broken = false) => oval(x, y, 15, 19, '#FFF6E6', 0, { stroke: '#8A6A4E', 'stroke-width': 3 }) + (broken ? line([[x - 13, y - 2, true], [x - 5, y - 9, true], [x + 2, y + 2, true], [x + 8, y - 7, true], [x + 13, y, true]], '#8A6A4E', 3) : '');
/** The rock that looks like a sleeping cat; 0,0 is the water line, 420 wide. */
const catRock = (fill, dark) => shape('-206,6! -200,-50 -170,-88 -156,-152! -120,-122 -88,-122 -52,-154! -44,-96 10,-134 90,-140 160,-104 200,-40 206,6!', fill)
  + line('-146,-70 -132,-60 -118,-70', dark, 7) + line('-94,-70 -80,-60 -66,-70', dark, 7) + shape('-112,-52! -100,-52! -106,-44!', dark) + line('-106,-44 -114,-34 -122,-38', dark, 4) + line('-106,-44 -98,-34 -90,-38', dark, 4)
  + line('-156,-48 -186,-54', dark, 4) + line('-156,-40 -184,-36', dark, 4) + line('-58,-48 -30,-54', dark, 4) + line('-58,-40 -32,-36', dark, 4) + line('206,-6 150,-34 70,-30 20,-14 -20,-20', dark, 8);

export function notebook() {
  const leaf = (points) => shape(points, fade('#FFFDF4', '#F1E4C8'));
  const ruled = (x) => many(9, (i) => line([[x, 300 + i * 52], [x + 330, 297 + i * 52]], '#D9E4E4', 3));
  return picture([
    `<rect width="1280" height="960" fill="${fade('#CF8A57', '#A9663F')}"/>`, many(6, (i) => line([[-30, 140 + i * 160], [640, 146 + i * 160], [1310, 136 + i * 160]], '#8A4F32', 5, { opacity: 0.5 })), many(24, (i, random) => { const [x, y] = [random(0, 1200), random(0, 940)]; return line([[x, y], [x + random(40, 120), y + 2]], '#8A4F32', 3, { opacity: 0.35 }); }, 6),
    at(640, 232, paper(3, greenRadio({ needle: 0.6 })), { scale: 1.06 }), at(792, 120, waves(3, '#FFE9C4'), { scale: 0.9, turn: 10 }), at(488, 120, waves(3, '#FFE9C4'), { scale: 0.9, flip: true, turn: -10 }),
    at(160, 210, [footing(0, 20, 300, 0.3), paper(2, oval(0, 0, 150, 118, soft('#C98A4B')), oval(0, 0, 122, 92, '#7A4A30'), many(10, (i) => line([[Math.cos(i * 0.628) * 122, Math.sin(i * 0.628) * 92], [Math.cos(i * 0.628) * 150, Math.sin(i * 0.628) * 118]], '#8A5A34', 5))), paper(1, many(10, (i, random) => oval(-66 + (i % 4) * 44 + random(-6, 6) + (i > 7 ? 44 : 0), -42 + Math.floor(i / 4) * 44, 23, 29, fade('#FFFDF7', '#E9CFB0'), random(-20, 20)), 4))].join('')),
    at(140, 420, paper(1, oval(0, 0, 58, 32, '#FFF9EC', 10), oval(4, -2, 21, 19, color.honey), shape('-70,-20! -60,-44 -40,-46 -34,-22! -44,-30 -52,-20 -60,-28!', '#FFF6E6'), shape('46,16! 52,-8 74,-10 80,12! 70,6 62,16 54,8!', '#FFF6E6'))),
    footing(670, 790, 800, 0.4),
    paper(3, shape('286,296! 650,286! 1046,296! 1056,822! 650,834! 278,822!', soft(color.teal))),
    paper(2, leaf('304,286 470,270 660,292! 660,806! 470,792 298,808!'), leaf('660,292! 850,270 1030,286! 1036,806! 960,798! 850,792 660,806!')), ruled(316), ruled(686), line('660,292 656,540 660,806', '#CDBB96', 6),
    at(478, 342, letters('MON', { tall: 38, fill: color.teal })), many(11, (i) => egg(366 + (i % 6) * 45, 420 + Math.floor(i / 6) * 56, i === 10)), line('600,470 616,492 650,440', '#6F9A55', 9),
    at(478, 586, letters('TUE', { tall: 38, fill: color.teal })), at(440, 700, [at(-26, 0, goatHead({ mood: 'smug' }), { scale: 0.72 }), shape('44,4! 78,2! 78,34 104,44 106,64 70,66 46,58', '#FFF6E6'), ...[0, 1, 2, 3].map((i) => line([[44, 12 + i * 13], [80 + (i > 2 ? 24 : 0), 10 + i * 13]], color.teal, 5)), line('130,20 146,40 176,-10', '#6F9A55', 9)].join('')),
    at(846, 342, letters('WED', { tall: 38, fill: color.coral })), at(850, 560, catRock('#A9B3C4', '#4A4F66'), { scale: 0.68 }), line('700,566 840,560 1000,566', '#6FB6D2', 6),
    line('960,650 900,660 760,650', color.coral, 13), line('790,622 752,650 792,682', color.coral, 13), at(900, 726, letters('?', { tall: 60, fill: color.plum })),
    at(1290, 520, paper(4, limb('60,200 0,130 -40,60', [220, 170, 130], fade('#FFFDF7', '#D9CCBB')), at(-70, 20, goatHead({ mood: 'smug', look: [0.9, 0], eats: shape('58,42! 86,34! 104,50! 92,66! 78,60! 70,72!', '#FFFDF4') }), { scale: 1.7, flip: true, turn: 8 }))),
    paper(4, limb('860,1010 900,900 852,786', [120, 96, 78], soft('#F4E7CF')), many(3, (i) => line([[842 + i * 12, 940 - i * 46], [936 - i * 10, 950 - i * 44]], color.teal, 9))), paper(3, line('800,640 846,740 870,790', color.honey, 15), shape('794,646! 808,640! 792,618!', '#F4E7CF'), oval(846, 764, 40, 36, '#B5764E'), line('812,748 824,736 842,738', '#8F5A3A', 5), line('814,768 828,758 846,760', '#8F5A3A', 5)),
    paper(4, limb('420,1010 360,910 420,820', [120, 96, 78], soft('#F4E7CF')), many(3, (i) => line([[350 - i * 8, 950 - i * 40], [444 - i * 14, 940 - i * 44]], color.teal, 9))), paper(3, oval(428, 800, 40, 34, '#B5764E'), line('424,780 440,776', '#8F5A3A', 5), line('436,796 454,794', '#8F5A3A', 5)),
    at(640, 1000, paper(4, many(13, (i) => oval(Math.cos((i / 13) * 6.28) * 150, Math.sin((i / 13) * 6.28) * 100, 74, 70, '#3A2730')), oval(0, 0, 170, 110, '#3A2730'), limb('-190,-60 -90,-118 90,-118 190,-60', [22, 26, 22], soft(color.teal)), many(7, (i) => line([[-150 + i * 50, -60 + (i % 3) * 30], [-138 + i * 50, -74 + (i % 3) * 30], [-124 + i * 50, -60 + (i % 3) * 30]], '#6B4A52', 6)))),
    at(1150, 880, crab({ holds: '' }), { scale: 1 }), [[1090, 180], [1140, 226], [1070, 250]].map(([x, y]) => oval(x, y, 13, 13, '#B9C7D6') + line([[x - 7, y - 5], [x + 7, y + 5]], '#6B7A90', 4)).join(''), at(1150, 130, screwdriver(), { turn: 30, scale: 1.1 }),
  ], { light: 'lamp' });
}

export function everyRadioSpeaks() {
  const speaking = (x, y, kind, scale = 1, flip = false) => at(x, y, [paper(2, radio(kind, { lit: true })), at((x < 640 ? 1 : -1) * [76, 58, 88, 62, 96, 44][kind], -60, waves(3, color.coral), { scale: 0.8, flip: x > 640 })].join(''), { scale, flip });
  const plank = (x, y, width) => at(x, y, shelf(width, '', '#5C4650'));
  return picture([
    inTheBoat(860, '#8C98A6', '#56607A'),
    at(640, 250, paper(2, oval(0, 0, 190, 190, fade('#FBD98A', '#C98A34')), oval(0, 0, 164, 164, fade('#E9F0F2', '#C2CFD8')))), many(5, (i, random) => line([[500 + random(-10, 20), 170 + i * 40], [640, 160 + i * 42], [780 + random(-20, 10), 172 + i * 40]], '#FFFFFF', 16, { opacity: 0.4 }), 2),
    plank(220, 250, 400), plank(1060, 250, 400), plank(190, 480, 340), plank(1096, 480, 340),
    speaking(120, 250, 0), speaking(318, 250, 1), speaking(960, 250, 5), speaking(1150, 250, 3), speaking(130, 480, 4, 0.94), speaking(1160, 480, 2, 0.94), speaking(300, 480, 5, 0.8), speaking(984, 480, 1, 0.86),
    glow(640, 600, 460, '#FFE9C4', 0.4),
    at(640, 1080, paper(4, tess({ mood: 'worried', look: [0, 0.2], arms: ['ear', 'ear'], legs: false })), { scale: 2.2 }),
    paper(4, box(-40, 850, 1360, 150, soft('#8A5F52'), { corner: 8 }), line('-40,866 640,862 1320,866', '#C49A84', 6)),
    at(1010, 862, paper(3, greenRadio({ lit: false })), { scale: 1.02 }), speaking(180, 862, 0, 1.1), at(352, 862, paper(3, microphone()), { scale: 1.2 }),
    at(1220, 862, crab(), { scale: 0.9 }),
  ], { light: 'grey' });
}

export function rockInTheFog() {
  const edge = '620,-40! 604,90 560,200 584,330 520,460 548,600 470,740 490,860 430,1010!';
  return picture([
    `<rect width="1280" height="960" fill="${fade('#B9C8D2', '#E6EDEE')}"/>`,
    paper(2, at(930, 560, catRock(fade('#8E9BB0', '#6B7890'), '#3F4760'), { scale: 1.5 })),
    sea(556, '#C3D3DA', '#6F93A6'), many(5, (i, random) => limb([[560, 430 + i * 46], [900 + random(-60, 60), 410 + i * 46], [1330, 436 + i * 44]], [26, 44, 20], '#F2F6F6', { opacity: 0.6, filter: 'url(#blur)' }), 8),
    at(1000, 830, fishingBoat({ hex: color.sea, lit: true, crew: at(84, 6, paper(2, grandpa({ mood: 'surprised', look: [0.1, -0.9], arms: ['down', 'mouth'], legs: false })), { scale: 0.78 }) }), { scale: 1.2, flip: true }),
    many(4, (i, random) => limb([[480, 640 + i * 90], [820 + random(-80, 80), 620 + i * 94], [1330, 650 + i * 86]], [20, 40, 24], '#F2F6F6', { opacity: 0.4, filter: 'url(#blur)' }), 12),
    paper(4, shape(`-60,-60! ${edge} -60,1010!`, fade('#C98455', '#8E5238'))),
    inside(shape(`-60,-60! ${edge} -60,1010!`, '#000000'), many(10, (i) => line([[-40, 40 + i * 96], [640, 20 + i * 96]], '#7A4632', 4, { opacity: 0.4 })), glow(240, 500, 480, '#FFDC95', 0.7), at(130, 170, [shelf(260, [at(-56, 0, radio(1, { lit: true }), { scale: 0.8 }), at(50, 0, radio(5, { lit: true }), { scale: 0.78 })].join(''), '#6A3F30')].join(''))),
    at(330, 172, [shelf(110, '', '#6A3F30'), crab()].join(''), { scale: 0.7 }),
    at(214, 1130, paper(4, tess({ mood: 'joy', look: [0.9, -0.1], arms: ['hip', '40,-146 84,-112 112,-146'], legs: false, tilt: 4 })), { scale: 2.5 }),
    at(490, 930, paper(3, microphone()), { scale: 1.9 }),
    at(560, 660, waves(3, color.coral), { scale: 1.9, turn: -8 }),
  ], { light: 'grey' });
}
