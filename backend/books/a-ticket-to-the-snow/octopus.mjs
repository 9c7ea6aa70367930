import { chance, color, darker, fade, lighter, line, many, oval, shape } from '../../../scripts/books/paper.mjs';
import { along, limb } from '../../../scripts/books/limb.mjs';
import { eyes, lips } from './looks.mjs';

const skin = '#C97BA0';

/** One arm with its suckers; the tip is where it ends. */
export function tentacle(points, { thick = 40, hex = skin, suckers = 1 } = {}) {
  const places = along(points, 26);
  const dots = places.filter((_, i) => i > 3 && i < 25 && i % 3 === 0).map(({ x, y, dx, dy }, i) => {
    const r = (thick / 2) * (1 - i / 9) * 0.34 + 1.2;
    return oval(x - suckers * dy * r * 1.5, y + suckers * dx * r * 1.5, r, r, lighter(hex, 0.55));
  });
  return limb(points, [thick, thick * 0.74, thick * 0.5, thick * 0.3], fade(lighter(hex, 0.1), darker(hex, 0.18)), { smooth: 26 }) + dots.join('');
}

export const resting = ['-50,-30 -120,-24 -160,-50 -196,-22', '-34,-20 -90,0 -130,-14 -150,16', '-14,-16 -46,22 -86,18 -100,42', '14,-16 46,22 86,18 100,42', '34,-20 90,0 130,-14 150,16', '50,-30 120,-24 160,-50 196,-22', '-54,-44 -110,-70 -130,-120 -168,-132', '54,-44 110,-70 130,-120 168,-132'];

/** The octopus; 0,0 is under her chin, her head is 200 high. `arms` are eight lines that start near 0,0; those in `behind` lie behind her head. */
export function octopus({ mood = 'calm', mouth = mood, look = [-0.4, 0.1], arms = resting, behind = [6, 7], hat = true } = {}) {
  const draw = (at) => tentacle(arms[at], { hex: behind.includes(at) ? darker(skin, 0.14) : skin, suckers: at % 2 ? -1 : 1 });
  const order = arms.map((_, i) => i);
  const next = chance(5);
  return [
    order.filter((i) => behind.includes(i)).map(draw).join(''),
    shape('-66,-40 -92,-104 -84,-168 -36,-206 28,-208 80,-172 92,-108 66,-40 36,-4 0,-10 -36,-4', fade(lighter(skin, 0.22), skin)),
    many(9, () => oval(-48 + next(0, 100), -196 + next(0, 46), next(3, 8), next(3, 7), lighter(skin, 0.4), 0, { opacity: 0.55 })),
    order.filter((i) => !behind.includes(i)).map(draw).join(''),
    oval(-50, -68, 15, 10, color.coral, 0, { opacity: 0.4 }) + oval(50, -68, 15, 10, color.coral, 0, { opacity: 0.4 }),
    eyes([-30, -94], [30, -94], 13, mood, look),
    lips(0, -64, 13, mouth),
    hat ? shape('-4,-200 24,-232 74,-222 92,-186 60,-178 20,-190', fade('#F9CF6B', '#E3A03C')) + line('52,-226 58,-242', '#C98428', 6) + line('10,-194 52,-184 88,-184', '#C98428', 5) : '',
  ].join('');
}
