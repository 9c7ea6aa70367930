import { at, color, fade, line, many, oval, shape } from '../../../scripts/books/kit.mjs';
import { limb } from '../../../scripts/books/limb.mjs';

const coat = fade('#FFFDF7', '#E2D7C8');
const ink = '#2A1C24';

/** The head looks to the right; 0,0 lies between the eyes. `eats` is drawn at the mouth, `beard` on the beard. */
export function goatHead({ mood = 'calm', look = [0.3, 0], eats = '', beard = '', chewing = false } = {}) {
  const eye = (x, y, r) => {
    if (mood === 'asleep') return line([[x - r, y], [x, y + r * 0.7], [x + r, y]], ink, 4);
    if (mood === 'happy') return line([[x - r, y + 3], [x, y - r * 0.7], [x + r, y + 3]], ink, 4);
    const rim = { stroke: ink, 'stroke-width': 2.4 };
    const pupil = [x + look[0] * r * 0.4, y + look[1] * r * 0.4];
    if (mood !== 'smug') return oval(x, y, r, r * 1.1, '#FFF3C4', 0, rim) + oval(...pupil, r * 0.72, r * 0.34, ink);
    return shape([[x - r, y, true], [x + r, y - 1, true], [x + r * 0.8, y + r * 0.7], [x, y + r], [x - r * 0.8, y + r * 0.7]], '#FFF3C4', rim) + shape([[pupil[0] - r * 0.6, y, true], [pupil[0] + r * 0.6, y, true], [pupil[0] + r * 0.4, y + r * 0.5], [pupil[0] - r * 0.4, y + r * 0.5]], ink) + line([[x - r * 1.25, y + 1], [x, y - 1], [x + r * 1.25, y - 2]], ink, 4);
  };
  return [
    limb('-12,-38 -26,-70 -52,-86', [20, 15, 6], fade('#B79A78', '#8C6E52')), limb('18,-40 22,-76 4,-104', [20, 15, 6], fade('#C9AD8A', '#9C7C5E')),
    limb('-36,-18 -70,-14 -92,6', [18, 26, 10], fade('#F1E7DA', '#D6C8B6')) + limb('-42,-16 -66,-12 -82,2', [6, 11, 4], '#E9A98B'),
    shape('30,58! 46,60! 44,92 34,112! 26,88', fade('#F6EEE2', '#D3C6B5')), beard,
    shape('-40,-28 -10,-48 24,-44 42,-20 66,8 78,34 66,56 38,60 8,46 -24,30 -42,4', coat), shape('-42,-24 -16,-46 4,-46 -4,-14 -22,8 -42,2', '#B98258'),
    shape('50,22 74,28 76,44 62,54 44,48', '#F3C5B2'), oval(64, 34, 3.4, 2.6, ink), oval(72, 37, 3, 2.4, ink),
    chewing ? line('34,48 46,54 58,50 66,55', ink, 3.6) : line('36,46 48,54 64,52', ink, 3.6),
    eye(-4, -8, 10), eye(30, -10, 9), eats,
  ].join('');
}

/** The goat stands with its feet at 0,0 and looks to the right; 250 long, 260 high. `head` moves and turns its head. */
export function goat({ head = [92, -190], turn = 0, flipHead = false, step = 0, ...look } = {}) {
  const leg = (x, lean, hex) => limb([[x, -84], [x + lean * 0.5, -44], [x + lean, -8]], [30, 20, 17], hex) + shape([[x + lean - 11, -12, true], [x + lean + 12, -12, true], [x + lean + 15, 3], [x + lean - 12, 3]], '#5A463E');
  const back = fade('#E9DFD1', '#CFC2B1');
  return [
    leg(-66, -step, back), leg(52, step, back),
    limb('-108,-134 -128,-150 -132,-176', [26, 22, 8], coat),
    shape('-112,-128 -84,-158 -20,-156 44,-162 82,-140 86,-98 58,-68 -10,-60 -80,-66 -110,-92', coat), shape('-70,-156 -30,-160 0,-150 -8,-118 -44,-108 -76,-124', '#B98258'), shape('20,-76 44,-82 52,-66 30,-60', '#B98258'),
    many(5, (i) => line([[-84 + i * 30, -72 + (i % 2) * 4], [-76 + i * 30, -58 + (i % 2) * 4]], '#CFC2B1', 4)),
    leg(-84, step, coat), leg(68, -step, coat),
    limb([[56, -128], [(head[0] + 60) / 2 + 4, (head[1] - 128) / 2 - 4], [head[0] - 12, head[1] + 6]], [70, 54, 46], coat),
    limb([[(head[0] + 56) / 2 - 26, (head[1] - 128) / 2 + 8], [(head[0] + 60) / 2 + 2, (head[1] - 128) / 2 + 24], [(head[0] + 60) / 2 + 32, (head[1] - 128) / 2 + 14]], [11, 11, 11], color.coral) + oval((head[0] + 60) / 2 + 6, (head[1] - 128) / 2 + 36, 11, 12, fade('#FBD98A', '#D99A36')),
    at(head[0], head[1], goatHead(look), { turn, flip: flipHead }),
  ].join('');
}
export const cheese = () => shape('22,78! 52,70! 54,88! 30,94!', '#F9CF5B') + oval(38, 82, 3.4, 3, '#E0A637') + oval(47, 80, 2.4, 2.2, '#E0A637');
/** The goat asleep on 0,0, 300 long, its head on its legs to the right. */
export const sleepingGoat = () => shape('-150,-8 -168,-52 -130,-104 -50,-128 50,-118 110,-84 128,-40 100,-4 -20,4', coat) + shape('-84,-116 -30,-126 12,-112 0,-74 -44,-66 -88,-82', '#B98258') + limb('-156,-60 -178,-70 -186,-92', [24, 20, 8], coat)
  + limb('-90,-12 -20,-2 40,-8', [34, 30, 24], fade('#F3EADD', '#CFC2B1')) + limb('60,-30 130,-14 190,-10', [40, 34, 26], fade('#F3EADD', '#CFC2B1')) + at(128, -72, goatHead({ mood: 'asleep' }), { turn: 8, scale: 0.92 });
