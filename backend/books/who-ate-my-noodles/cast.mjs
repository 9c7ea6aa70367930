import { at, box, color, darker, face, lighter, line, oval, paper, shape } from '../../../scripts/books/kit.mjs';

const fur = '#FBF3E6';
const black = '#2D2B44';

/** An arm or leg from the body to a hand, bent at the elbow by `bend` pixels to the side. */
const limb = ([x, y], [toX, toY], bend, fill, width) => {
  const long = Math.hypot(toX - x, toY - y) || 1;
  return line([[x, y], [(x + toX) / 2 - ((toY - y) / long) * bend, (y + toY) / 2 + ((toX - x) / long) * bend], [toX, toY]], fill, width);
};

export const noodle = (points, width = 9) => line(points, '#E9B84C', width + 3) + line(points, '#FCE19A', width - 1);

/** Panda's head, 0,0 in its middle, 240 wide. `noodle` leaves last night's trace on his ear. */
export const pandaHead = ({ mood = 'happy', look = [0, 0], noodle: trace = false, hat = false } = {}) =>
  paper(2, oval(-86, -78, 36, 35, black) + oval(86, -78, 36, 35, black) + oval(-84, -74, 17, 16, color.plum) + oval(84, -74, 17, 16, color.plum))
  + paper(3, shape('-124,18 -112,-44 -60,-90 0,-98 60,-90 112,-44 124,18 98,70 46,94 0,97 -46,94 -98,70', fur)
    + oval(-49, -2, 29, 40, black, 28) + oval(49, -2, 29, 40, black, -28)
    + shape('-17,28 0,23 17,28 10,41 0,45 -10,41', black)
    + at(0, -4, face({ mood, look, white: true, size: 12, gap: 92, mouth: 66, width: 52, cheeks: false, lid: fur })) + oval(-90, 44, 17, 11, color.coral, 0, { opacity: 0.32 }) + oval(90, 44, 17, 11, color.coral, 0, { opacity: 0.32 }))
  + (trace ? paper(1, noodle('-112,-92 -96,-108 -74,-98 -70,-66 -84,-42 -76,-18', 9)) : '')
  + (hat ? at(0, -84, paper(3, shape('-104,8 -60,-8 0,-12 60,-8 104,8 60,20 0,22 -60,20', darker(color.honey, 0.1)) + shape('-58,2! -50,-46 -20,-62 24,-60 50,-44 58,2! 0,10', color.honey) + shape('-58,2! -56,-14! 0,-6 56,-14! 58,2! 0,11', color.coral))) : '');

/**
 * Panda stands (or sits) on 0,0 and is about 440 high. `hands` are the places of his left and right hand as we see them;
 * `held` is drawn between body and hands, so that they really hold it;
 * `paws` lays a raised hand on his head.
 */
export const panda = ({ hands = [[-120, -96], [120, -96]], held = '', sit = false, tilt = 0, bend = [26, -26], paws = false, ...head } = {}) => {
  const legs = sit
    ? paper(2, oval(-82, -28, 56, 36, black, -8) + oval(82, -28, 56, 36, black, 8)) + paper(3, oval(-112, -30, 27, 34, black, -14) + oval(112, -30, 27, 34, black, 14) + oval(-114, -28, 13, 15, color.plum) + oval(114, -28, 13, 15, color.plum))
    : paper(2, shape('-84,-70! -92,-22 -88,2 -36,4 -20,-6 -18,-64!', black) + shape('84,-70! 92,-22 88,2 36,4 20,-6 18,-64!', black));
  return legs
    + paper(3, shape('-70,-222 -104,-150 -108,-84 -78,-38 0,-26 78,-38 108,-84 104,-150 70,-222 0,-236', fur) + shape('-72,-224 -98,-162! 0,-186 98,-162! 72,-224 0,-240', black))
    + held
    + paper(2, limb([-78, -192], hands[0], bend[0], black, 50) + limb([78, -192], hands[1], bend[1], black, 50))
    + paper(2, shape('-78,-222! -30,-206 30,-206 78,-222! 66,-186 20,-172 6,-150! -10,-174 -66,-188', color.coral) + line('-50,-203 0,-190 50,-203', lighter(color.coral, 0.35), 5))
    + at(0, -306, pandaHead(head), { turn: tilt })
    + (paws ? paper(2, hands.filter(([, y]) => y < -300).map(([x, y]) => oval(x, y, 36, 27, black, Math.sign(x) * 24) + [-9, 1, 11].map((gap) => line(`${x + gap},${y + 8} ${x + gap - Math.sign(x) * 2},${y + 20}`, color.plum, 3)).join('')).join('')) : '');
};

/** A bowl 220 wide that stands on 0,0; `full` of noodles or empty. */
export const bowl = ({ full = false, fill = color.teal } = {}) => paper(2, shape('-44,4! -38,-14! 38,-14! 44,4!', darker(fill, 0.15)) + oval(0, -100, 108, 24, darker(fill, 0.35))
    + (full ? '' : oval(4, -95, 84, 15, darker(fill, 0.5))))
  + (full ? paper(2, shape('-96,-98 -84,-126 -44,-142 0,-136 44,-146 84,-126 96,-98 40,-84 -40,-84', '#F6CE6B')
    + [0, 1, 2, 3, 4, 5, 6].map((i) => noodle(`${-84 + i * 25},-94 ${-74 + i * 23},${-122 - (i % 3) * 7} ${-52 + i * 21},${-126 + (i % 2) * 12} ${-46 + i * 20},-92`, 8)).join('')
    + shape('-40,-122 -18,-142 6,-134 -4,-114 -26,-110', '#FFFDF5') + oval(-16, -127, 11, 10, color.honey) + shape('40,-134! 60,-150 78,-142! 66,-124 48,-120!', color.moss) + shape('28,-112! 40,-126 62,-118! 46,-106', lighter(color.moss, 0.3))) : '')
  + paper(3, shape('-110,-100! -104,-56 -66,-14 0,-6 66,-14 104,-56 110,-100! 60,-82 0,-77 -60,-82', fill) + [-60, -20, 20, 60].map((x) => shape(`${x - 12},-50! ${x},-62! ${x + 12},-50! ${x},-38!`, color.cream, { opacity: 0.85 })).join(''));

export const chopsticks = paper(1, line('-6,0 -30,-150', color.berry, 9) + line('10,0 4,-152', color.berry, 9));

/** Duck is white, round and sure of herself; 290 high. `wing` turns her left wing: 14 hangs down, 130 points up. */
export const duck = ({ mood = 'proud', look = [0, 0], held = '', wing = 14 } = {}) => {
  const white = '#FFFDF6';
  return paper(1, line('-24,-10 -26,20 -44,26', color.honey, 10) + line('-26,20 -10,26', color.honey, 10) + line('28,-10 30,20 12,26', color.honey, 10) + line('30,20 48,26', color.honey, 10))
    + paper(3, shape('-60,-150 -92,-92 -84,-34 -30,-4 34,-4 86,-32 104,-84 142,-112! 112,-122 84,-118 56,-150', white))
    + held
    + at(-56, -112, paper(2, shape('0,-14 24,14 36,62 28,92! 6,86 -16,54 -18,10', '#EFE6D6')), { turn: wing })
    + at(56, -112, paper(2, shape('0,-14 18,10 16,54 -6,86 -28,92! -36,62 -24,14', '#EFE6D6')), { turn: -14 })
    + paper(3, shape('-62,-196 -48,-244 0,-262 48,-244 62,-196 44,-150 0,-138 -44,-150', white) + line('0,-260 -10,-284 -24,-288', white, 9) + line('2,-260 8,-288 22,-294', white, 9)
      + at(0, -208, face({ mood, look, size: 10, gap: 62, mouth: false, cheeks: color.coral })))
    + paper(2, shape('-38,-186! -16,-198 0,-192 16,-198 38,-186! 22,-168 0,-163 -22,-168', color.honey) + (mood === 'laugh' || mood === 'joy' ? shape('-22,-170! 0,-160 22,-170! 12,-148 0,-145 -12,-148', color.coral) : line('-24,-180 0,-175 24,-180', darker(color.honey, 0.25), 4)))
    + paper(2, shape('-46,-146! 0,-132 46,-146! 50,-124 0,-112 -50,-124', color.sea));
};

/** Cat is ginger and sits on 0,0; 300 high. */
export const cat = ({ mood = 'calm', look = [0, 0], held = '', paws = [[-54, -18], [54, -18]], tail = 1 } = {}) => {
  const [ginger, stripe] = ['#EE9A4B', '#D0702F'];
  return paper(2, line(`${tail * 60},-22 ${tail * 130},-20 ${tail * 150},-76 ${tail * 122},-118`, ginger, 32) + line(`${tail * 140},-92 ${tail * 122},-118`, color.cream, 30))
    + paper(3, shape('-52,-170 -82,-92 -84,-22 -50,2 50,2 84,-22 82,-92 52,-170', ginger) + shape('-34,-150 -44,-80 -30,-10 30,-10 44,-80 34,-150', color.cream) + [-1, 1].map((side) => line(`${side * 74},-96 ${side * 52},-90`, stripe, 9) + line(`${side * 80},-66 ${side * 56},-62`, stripe, 9)).join(''))
    + held
    + paper(2, limb([-48, -120], paws[0], 14, ginger, 36) + limb([48, -120], paws[1], -14, ginger, 36) + oval(paws[0][0], paws[0][1], 20, 17, color.cream) + oval(paws[1][0], paws[1][1], 20, 17, color.cream))
    + paper(3, shape('-98,-196 -96,-240 -90,-306! -46,-274 0,-280 46,-274 90,-306! 96,-240 98,-196 66,-154 0,-142 -66,-154', ginger)
      + shape('-80,-284! -76,-250 -52,-268!', color.rose) + shape('80,-284! 76,-250 52,-268!', color.rose)
      + [-18, 0, 18].map((x) => line(`${x},-272 ${x * 0.8},-246`, stripe, 9)).join('')
      + shape('-52,-172 -24,-196 0,-200 24,-196 52,-172 26,-150 0,-146 -26,-150', color.cream)
      + shape('-10,-198 10,-198 0,-186!', color.coral) + at(0, -216, face({ mood, look, size: 11, gap: 84, mouth: 40, width: 38 }))
      + [-1, 1].map((side) => line(`${side * 62},-184 ${side * 112},-194`, color.cream, 3) + line(`${side * 62},-174 ${side * 110},-170`, color.cream, 3)).join(''));
};

/** Goat chews whatever is there; 340 high with her horns. */
export const goat = ({ mood = 'calm', look = [0, 0], chews = '', held = '' } = {}) => {
  const [grey, dark] = ['#CFC8C4', '#8E8790'];
  return paper(2, [-62, -24, 34, 70].map((x) => box(x - 13, -70, 27, 66, grey, { corner: 8 }) + box(x - 14, -16, 29, 20, color.cocoa, { corner: 7 })).join(''))
    + paper(3, shape('-84,-168 -98,-100 -76,-52 0,-44 84,-52 112,-96 128,-150! 104,-148 70,-172 0,-176', grey))
    + held
    + paper(2, shape('-58,-292! -84,-330 -76,-376 -44,-392! -54,-350 -28,-300!', color.oat) + shape('34,-292! 60,-330 52,-376 20,-392! 30,-350 4,-300!', color.oat) + [[-76, -336], [-74, -354], [32, -336], [32, -354]].map(([x, y]) => line(`${x},${y} ${x + 18},${y - 2}`, darker(color.oat, 0.25), 5)).join(''))
    + paper(2, shape('-70,-268! -124,-276 -142,-248 -104,-232 -64,-240!', dark) + shape('46,-268! 100,-276 118,-248 80,-232 40,-240!', dark))
    + paper(3, shape('-78,-262 -48,-304 -12,-310 24,-304 54,-262 46,-196 22,-150 -12,-142 -46,-150 -70,-196', grey) + shape('-52,-186 -12,-204 28,-186 22,-152 -12,-140 -46,-152', '#F1E7DC') + oval(-24, -184, 5, 4, color.cocoa) + oval(0, -184, 5, 4, color.cocoa)
      + shape('-30,-146! -12,-138! 6,-146! -2,-112 -14,-94!', color.cream) + at(-12, -246, face({ mood, look, size: 11, gap: 72, mouth: 82, width: 34, cheeks: color.rose })))
    + chews;
};

