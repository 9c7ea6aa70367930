import { color, line, oval, shape } from './paper.mjs';

const closedEye = (x, size, bend, lid) => line(`${x - size * 1.25},0 ${x},${-bend * size * 1.1} ${x + size * 1.25},0`, lid, size * 0.5);

/** `brow` tips the inner ends of the brows up (worried) or down (cross). */
const moods = {
  happy: { mouth: 'smile' },
  laugh: { eyes: 'up', mouth: 'open' },
  joy: { mouth: 'open' },
  proud: { eyes: 'down', mouth: 'smile' },
  sleepy: { eyes: 'down', mouth: 'small' },
  sad: { mouth: 'frown', brow: 1 },
  cry: { eyes: 'up', mouth: 'wail', brow: 1.2 },
  worried: { mouth: 'wave', brow: 0.9 },
  surprised: { mouth: 'round', large: 1.25, lifted: true },
  cross: { mouth: 'flat', brow: -0.9 },
  thinking: { mouth: 'side', lifted: true },
  shy: { mouth: 'small', brow: 0.4 },
  yum: { eyes: 'up', mouth: 'tongue' },
  calm: { mouth: 'small' },
  blow: { eyes: 'down', mouth: 'round' },
};

/**
 * Eyes, brows, mouth and cheeks; 0,0 lies between the eyes. `look` [-1…1, -1…1] turns the gaze.
 * `white` gives wide eyes with pupils, which show best where a character looks; `lid` colours closed eyes on dark fur;
 * `mouth` is how far below the eyes it sits, false for a beak of your own.
 */
export function face({ mood = 'happy', look = [0, 0], size = 10, gap = 56, mouth = gap * 0.62, width = gap * 0.62, cheeks = color.coral, white = false, ink = color.ink, lid = ink, tongue = color.rose } = {}) {
  const { eyes, mouth: lips, brow = 0, large = 1, lifted = false } = moods[mood];
  const [lookX, lookY] = look;
  const eye = (side) => {
    const x = (side * gap) / 2;
    if (eyes === 'up') return closedEye(x, size, 1, lid);
    if (eyes === 'down') return closedEye(x, size, -0.8, lid);
    const r = size * large;
    if (white) {
      const pupil = [x + lookX * r * 0.62, lookY * r * 0.62];
      return oval(x, 0, r * 1.55, r * 1.7, color.cream, 0, { stroke: ink, 'stroke-width': size * 0.16 }) + oval(...pupil, r * 0.85, r * 0.95, ink) + oval(pupil[0] - r * 0.28, pupil[1] - r * 0.34, r * 0.26, r * 0.28, '#FFFFFF');
    }
    const shifted = x + lookX * size * 0.7;
    return oval(shifted, lookY * size * 0.6, r * 0.95, r * 1.18, ink) + oval(shifted - r * 0.25 + lookX * r * 0.3, lookY * size * 0.6 - r * 0.4 + lookY * r * 0.3, r * 0.3, r * 0.34, '#FFFFFF');
  };
  const browLine = (side) => {
    if (brow === 0 && !lifted) return '';
    const [x, y] = [(side * gap) / 2, -size * (white ? 2.7 : 2.2) * (lifted ? 1.15 : 1)];
    const tip = brow * size * 0.55;
    return line(`${x + side * size * 1.2},${y + tip} ${x},${y - (lifted ? size * 0.5 : 0)} ${x - side * size * 1.2},${y - tip}`, ink, size * 0.42);
  };
  const [w, x, y] = [width / 2, lookX * size * 0.5, mouth + lookY * size * 0.4];
  const thick = Math.max(2.5, size * 0.4);
  const lip = (points) => line(points, ink, thick);
  const opened = (depth) => shape(`${x - w},${y - w * 0.16}! ${x},${y + w * 0.06} ${x + w},${y - w * 0.16}! ${x + w * 0.62},${y + depth * 0.78} ${x},${y + depth} ${x - w * 0.62},${y + depth * 0.78}`, '#5B2333')
    + shape(`${x - w * 0.5},${y + depth * 0.72} ${x},${y + depth * 0.42} ${x + w * 0.5},${y + depth * 0.72} ${x},${y + depth * 0.93}`, tongue);
  const mouths = {
    smile: () => lip(`${x - w},${y - w * 0.2} ${x},${y + w * 0.42} ${x + w},${y - w * 0.2}`),
    small: () => lip(`${x - w * 0.45},${y} ${x},${y + w * 0.2} ${x + w * 0.45},${y}`),
    open: () => opened(w * 1.15),
    frown: () => lip(`${x - w * 0.7},${y + w * 0.35} ${x},${y - w * 0.05} ${x + w * 0.7},${y + w * 0.35}`),
    wail: () => shape(`${x - w * 0.7},${y + w * 0.7} ${x},${y - w * 0.15} ${x + w * 0.7},${y + w * 0.7} ${x},${y + w * 0.5}`, '#5B2333'),
    wave: () => lip(`${x - w * 0.7},${y + w * 0.1} ${x - w * 0.3},${y - w * 0.12} ${x + w * 0.1},${y + w * 0.16} ${x + w * 0.65},${y - w * 0.06}`),
    round: () => oval(x, y + w * 0.25, w * 0.34, w * 0.46, '#5B2333'),
    flat: () => lip(`${x - w * 0.6},${y + w * 0.08} ${x},${y} ${x + w * 0.6},${y + w * 0.1}`),
    side: () => lip(`${x - w * 0.1},${y + w * 0.05} ${x + w * 0.3},${y + w * 0.12} ${x + w * 0.7},${y - w * 0.14}`),
    tongue: () => shape(`${x + w * 0.02},${y + w * 0.16}! ${x + w * 0.62},${y + w * 0.06}! ${x + w * 0.6},${y + w * 0.6} ${x + w * 0.2},${y + w * 0.66}`, tongue) + lip(`${x - w},${y - w * 0.2} ${x},${y + w * 0.3} ${x + w},${y - w * 0.2}`),
  };
  const blush = !cheeks ? '' : [-1, 1].map((side) => oval(side * (gap * 0.5 + size * 1.7) + x, size * 2.1 + lookY * size * 0.4, size * 1.25, size * 0.85, cheeks, 0, { opacity: mood === 'shy' ? 0.55 : 0.32 })).join('');
  return blush + eye(-1) + eye(1) + browLine(-1) + browLine(1) + (!mouth ? '' : mouths[lips]());
}
