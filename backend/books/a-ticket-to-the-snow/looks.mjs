import { darker, fade, lighter, line, oval, shape } from '../../../scripts/books/paper.mjs';

/** A colour that is a little lighter above and darker below, as paper in lamp light. */
export const soft = (hex) => fade(lighter(hex, 0.16), darker(hex, 0.17));

const ink = '#241C2B';

const closed = {
  asleep: (x, y, r) => line(`${x - r * 1.25},${y} ${x},${y + r * 0.75} ${x + r * 1.25},${y}`, ink, r * 0.42),
  joy: (x, y, r) => line(`${x - r * 1.2},${y + r * 0.4} ${x},${y - r * 0.7} ${x + r * 1.2},${y + r * 0.4}`, ink, r * 0.46),
};
const brows = { worried: [-0.8, 0], sleepy: [-0.6, 0.7], sad: [-0.8, 0], firm: [0.7, 0], amazed: [0, 0.9], pleading: [-0.7, 0.5] };

function eye(x, y, r, mood, [lookX, lookY]) {
  if (closed[mood]) return closed[mood](x, y, r);
  const wide = mood === 'amazed' || mood === 'pleading' ? 1.25 : 1;
  if (mood === 'sleepy') {
    return shape([[x - r * 0.95, y + r * 0.35, true], [x, y], [x + r * 0.95, y + r * 0.35, true], [x + r * 0.7, y + r * 1.05], [x, y + r * 1.3], [x - r * 0.7, y + r * 1.05]], ink)
      + line(`${x - r * 1.25},${y + r * 0.5} ${x},${y - r * 0.1} ${x + r * 1.25},${y + r * 0.5}`, ink, r * 0.36) + oval(x + r * 0.3, y + r * 0.62, r * 0.24, r * 0.22, '#FFFFFF');
  }
  const [px, py] = [x + lookX * r * 0.3, y + lookY * r * 0.3];
  return oval(px, py, r * wide, r * 1.18 * wide, ink)
    + oval(px + r * (0.22 + lookX * 0.2), py - r * (0.42 - lookY * 0.2), r * 0.36 * wide, r * 0.38 * wide, '#FFFFFF')
    + oval(px - r * 0.34, py + r * 0.46, r * 0.17, r * 0.17, '#FFFFFF', 0, { opacity: 0.75 });
}

/** Two eyes in one mood. Everybody on the train has the same bright ones. */
export function eyes([x1, y1], [x2, y2], r, mood, look = [0, 0]) {
  const [tilt, lift] = brows[mood] ?? [];
  const brow = (x, y, side) => line(`${x - r * 1.1},${y - r * (2 + lift) - side * tilt * r * 0.6} ${x},${y - r * (2.35 + lift)} ${x + r * 1.1},${y - r * (2 + lift) + side * tilt * r * 0.6}`, ink, r * 0.38, { opacity: 0.85 });
  return eye(x1, y1, r, mood, look) + eye(x2, y2, r * 0.95, mood, look) + (tilt === undefined ? '' : brow(x1, y1, 1) + brow(x2, y2, -1));
}

/** A mouth `w` to either side of x. */
export function lips(x, y, w, mood) {
  if (mood === 'joy' || mood === 'amazed') {
    return shape([[x - w, y, true], [x, y + w * 0.12], [x + w, y, true], [x + w * 0.65, y + w * 1.05], [x, y + w * 1.4], [x - w * 0.65, y + w * 1.05]], '#7A2A2C')
      + oval(x, y + w * 1.05, w * 0.45, w * 0.28, '#F08A78');
  }
  if (mood === 'yawn') return oval(x, y + w * 0.9, w * 0.95, w * 1.3, '#7A2A2C') + oval(x, y + w * 1.65, w * 0.6, w * 0.45, '#F08A78');
  const bend = ['sad', 'worried', 'pleading'].includes(mood) ? -0.35 : mood === 'firm' ? 0 : 0.45;
  return line(`${x - w},${y - w * bend * 0.4} ${x},${y + w * bend} ${x + w},${y - w * bend * 0.4}`, ink, Math.max(2.4, w * 0.34));
}
