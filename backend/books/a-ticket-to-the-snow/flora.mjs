import { at, color, darker, fade, lighter, line, oval, shape } from '../../../scripts/books/paper.mjs';
import { along, limb } from '../../../scripts/books/limb.mjs';
import { eyes, soft } from './looks.mjs';

const beak = fade('#FFB557', '#EE8A2E');

/** One hat for each of Flora's three jobs; 0,0 is the middle of the brim. */
export const hats = {
  driver: () => shape('-42,2 -48,-22 -22,-42 14,-44 44,-28 40,0 0,7', soft(color.teal)) + shape('8,3! 42,-4 68,7 70,14 38,13 6,11!', '#0B4A49')
    + line('-42,0 0,8 38,-2', color.honey, 5.5) + oval(6, -20, 9, 9, fade('#FFE08A', '#E9A534')),
  guard: () => shape('-31,2! -34,-38 0,-45 34,-38 31,2! 0,8', soft(color.coral)) + line('-33,-12 0,-4 33,-12', '#FFF1DC', 7) + line('-31,2 0,8 31,2', '#A83A25', 4.5),
  tea: () => shape('-34,2 -46,-14 -34,-32 -14,-31 0,-46 17,-32 36,-32 46,-13 34,2 0,9', fade('#FFFFFF', '#EADFCE')) + line('-35,0 0,9 35,0', color.teal, 7),
};

const nearWings = {
  down: '-34,-126 -70,-96 -84,-44', up: '-34,-126 -88,-150 -124,-206', front: '-26,-122 10,-82 74,-92', hip: '-34,-124 -84,-98 -46,-62', chest: '-30,-120 -18,-76 42,-98', cheek: '-30,-124 -24,-150 26,-214',
};
const farWings = {
  down: '40,-122 70,-84 62,-40', up: '40,-124 92,-150 122,-210', front: '40,-120 80,-104 128,-118', chest: '40,-114 68,-84 46,-100', out: '40,-120 92,-116 150,-146', cheek: '40,-120 74,-150 56,-214',
};

function wing(points, hex) {
  const places = along(points, 12);
  const { x, y, dx, dy } = places[12];
  const feather = (turn, long, thick) => {
    const [fx, fy] = [dx * Math.cos(turn) - dy * Math.sin(turn), dx * Math.sin(turn) + dy * Math.cos(turn)];
    return limb([[x - dx * 20, y - dy * 20], [x + fx * long * 0.5, y + fy * long * 0.5], [x + fx * long, y + fy * long]], [thick, thick, thick * 0.5], soft(hex));
  };
  const rib = (part, sign) => { const p = places[part]; return line([[p.x, p.y], [p.x + p.dx * 16 - sign * p.dy * 8, p.y + p.dy * 16 + sign * p.dx * 8]], darker(hex, 0.14), 2.6); };
  return feather(-0.62, 18, 22) + feather(0.62, 18, 22) + feather(0, 28, 24) + limb(points, [44, 46, 34], soft(hex)) + rib(5, 1) + rib(7, -1) + rib(9, 1);
}

/** Flora's head looks to the right; 0,0 is where the neck enters it. */
function head({ mood, look, hat, open }) {
  return (open ? shape('24,10! 50,14 70,25 58,33 32,27', '#D9772A') + shape('28,11! 60,14 66,23 40,20', '#7A2A2C') : '')
    + shape('20,-14 46,-15 76,0 80,8 54,13 22,14', beak) + (open ? '' : line('30,7 54,9 76,5', '#B9601E', 2.6)) + oval(52, -5, 3, 1.8, '#B9601E')
    + oval(0, -4, 37, 34, fade('#FFFFFF', '#F1E9DD')) + oval(4, 12, 10, 6.5, color.coral, 0, { opacity: 0.3 })
    + eyes([-2, -8], [22, -10], 6.6, mood, look)
    + (hat ? at(-6, ['worried', 'pleading', 'sad'].includes(mood) ? -37 : -29, hats[hat](), { turn: -7, scale: 0.96 }) : '');
}

/**
 * Flora stands with her feet at 0,0 and looks to the right, 330 high. `neck` is a line from her shoulders to
 * her head: she can stretch it, bend it down to somebody small, or put it through a window.
 */
export function flora({ mood = 'calm', look = [0.5, 0], hat = 'driver', neck = '14,-130 34,-180 10,-224 20,-272', wings = ['down', 'down'], tilt = 0, flipHead = false, open = false, legs = true, scarf = true } = {}) {
  const bend = along(neck, 12);
  const [collar, top] = [bend[3], bend[12]];
  const leg = (x) => line([[x, -36], [x + 2, -6]], '#EE8A2E', 9) + shape([[x - 9, -7], [x + 10, -10], [x + 38, -3], [x + 36, 4], [x + 20, 3], [x + 4, 6], [x - 9, 4]], beak);
  const shoulder = `${bend[0].x - 8},${bend[0].y + 24} ${neck}`;
  return [
    wing(farWings[wings[1]] ?? wings[1], '#DED5CA'),
    legs ? leg(-24) + leg(16) : '',
    shape('-10,-160 36,-150 62,-106 56,-56 18,-26 -36,-28 -82,-50 -116,-92 -90,-92 -68,-108 -44,-140', fade('#FFFFFF', '#E4DACC')),
    line('-84,-78 -66,-66 -48,-70', '#D3C8BA', 3) + line('-70,-58 -50,-48 -34,-54', '#D3C8BA', 3),
    limb(shoulder, [78, 52, 42, 40, 44], fade('#FFFFFF', '#EFE7DB')),
    scarf ? limb([[collar.x - 30, collar.y], [collar.x, collar.y + 14], [collar.x + 28, collar.y - 2]], [17, 20, 17], soft(color.honey)) + limb([[collar.x - 16, collar.y + 8], [collar.x - 34, collar.y + 36], [collar.x - 26, collar.y + 62]], [16, 16, 20], soft(lighter(color.honey, 0.1)), { tip: 0.2 }) : '',
    at(top.x, top.y, head({ mood, look, hat, open }), { turn: tilt, flip: flipHead }),
    wing(nearWings[wings[0]] ?? wings[0], '#F5EEE3'),
  ].join('');
}
